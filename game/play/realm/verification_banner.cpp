#include "game/play/realm/verification_banner.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/play/realm/realm_mail.h"
#include "gui/label.h"

VerificationBanner::VerificationBanner(RealmMail& mail)
    : Layer(90, "VerificationBanner")
    , _mail(mail)
    , _label(add<Label>())
{
    mouse(Mouse::IGNORES);
    _label.wrap().centre().down(Align::START);
    _label.fill({80, 6, 80, 0}).font(15).color({1, 0.9, 0.45}).outline(6, BLACK).mouse(Mouse::IGNORES);
}

std::string VerificationBanner::remaining_text(double seconds)
{
    if (seconds <= 0)
        return "wenige Minuten";
    auto whole = static_cast<long long>(seconds);
    long long days = whole / 86400, hours = whole / 3600 % 24, minutes = whole / 60 % 60;
    return days > 0 ? format("%d Tag%s %d Std.", days, days == 1 ? "" : "e", hours)
                    : format("%d Std. %d Min.", hours, minutes);
}

void VerificationBanner::frame(double)
{
    double now = unix_time();
    std::vector<std::string> lines;
    if (!_mail.is_verified) {
        lines.push_back(!_mail.note.empty()
                ? _mail.note
                : format(
                    "Bitte Account verifizieren: Schau in deine E-Mail und klicke den Link. Noch %s bis zur Sperre.",
                    remaining_text(_mail.lock_time - now)));
        lines.push_back("Keine Mail? Im Chat: /mail erneut   ·   Falsche Adresse? /mail aendern name@beispiel.example");
    }
    if (now < _mail.notice_end)
        lines.push_back(_mail.notice);
    if (std::string text = joined(lines, "\n"); text != _label.text())
        _label.text(text);
    visible(!lines.empty());
}
