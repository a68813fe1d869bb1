#include "game/screen/windows/chat_box.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/core/notices.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/realm_session.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double SHOW_SECONDS = 10, WIDTH = 540;
constexpr std::size_t MAX_LINES = 8;
constexpr Color COLOR_WHISPER{0.85, 0.55, 1.0}, COLOR_NOTICE{1.0, 0.75, 0.3};

// Up to three words; the last is the rest as it was typed.
std::vector<std::string> words_of(std::string_view line)
{
    std::vector<std::string> words;
    while (!(line = trimmed(line)).empty()) {
        const std::size_t end = words.size() == 2 ? std::string_view::npos : line.find(' ');
        words.emplace_back(line.substr(0, end));
        line = end == std::string_view::npos ? "" : line.substr(end);
    }
    words.resize(3);
    return words;
}

} // namespace

// A finger has no Escape: beside the line it closes the chat.
class BesideChat : public Control {
public:
    explicit BesideChat(ChatBox& chat) : _chat(chat)
    {
        fill();
        mouse(Mouse::TAKES);
        visible(false);
    }

    void frame(double) override { visible(_chat.is_open() && tree().keep<TouchSettings>().active()); }
    bool press(const Press&) override
    {
        _chat.close();
        return true;
    }

private:
    ChatBox& _chat;
};

ChatBox::ChatBox(ChatManager& chat) : Layer(5, "ChatBox"), _chat(chat)
{
    add<BesideChat>(*this);
    add(_lines, 1).width(WIDTH);
    add(_row, 6).width(WIDTH).visible(false);
    _row->add(_channel_button).focusable(false).tooltip("Kanal wechseln (/s Sagen, /t Team)").on_press([this] {
        _set_channel(_channel == ChatKind::SAID ? ChatKind::TEAM : ChatKind::SAID);
    });
    _row->add(_input)
        .grow()
        .longest(ChatManager::MAX_LENGTH)
        .placeholder("Nachricht, /s /t /w Name Text")
        .on_enter([this] { _submit(); });
    _set_channel(ChatKind::SAID);
}

void ChatBox::ready() { _chat.heard.connect(*this, &ChatBox::_add_line); }

void ChatBox::_apply_layout()
{
    const double row = _is_open ? _row->rect().height + 4 : 0;
    if (tree().keep<TouchSettings>().active()) { // written above, where the keyboard doesn't cover it
        const double top = std::max(190.0, tree().keep<NoticeLine>().bottom);
        _row->pin(At::TOP_LEFT, 16, top);
        _lines->pin(At::TOP_LEFT, 16, top + row);
    } else {
        _row->pin(At::BOTTOM_LEFT, 16, -150);
        _lines->pin(At::BOTTOM_LEFT, 16, -150 - row);
    }
}

void ChatBox::frame(double)
{
    _apply_layout();
    for (const ChatEntry& entry : _entries)
        entry.label->visible(_is_open || tree().seconds() - entry.time < SHOW_SECONDS);
    if (!_is_open || !_player || _input->has_focus())
        return;
    const PlayerControls::Windows& open = _player->controls->windows;
    if (!open.dialog && !open.map && !open.pause && !open.other)
        _input->grab_focus(); // a click beside the line doesn't end it
}

void ChatBox::_add_line(const std::string& kind, const std::string& from, int team, const std::string& text)
{
    if (kind == ChatKind::SAID)
        _add_label(format("[Sagen] %s: %s", from, text), WHITE);
    else if (kind == ChatKind::TEAM)
        _add_label(format("[Team] %s: %s", from, text), Teams::color(team).lightened(0.25));
    else if (kind == ChatKind::WHISPER)
        _add_label(format("%s flüstert: %s", from, text), COLOR_WHISPER);
    else if (kind == ChatKind::OWN_WHISPER)
        _add_label(format("Flüstern an %s: %s", from, text), COLOR_WHISPER);
    else if (kind == ChatKind::QUEST || kind == ChatKind::DOWN || kind == ChatKind::HIT || kind == ChatKind::LEVEL)
        _add_label(text, Teams::color(team).lightened(0.3));
    else
        _notice(text);
}

void ChatBox::_notice(const std::string& text) { _add_label(text, COLOR_NOTICE); }

void ChatBox::_add_label(const std::string& text, Color color)
{
    _entries.push_back({&_lines->add<Label>(text).wrap().font(18).color(color).outline(5), tree().seconds()});
    if (_entries.size() > MAX_LINES) {
        _entries.front().label->remove();
        _entries.erase(_entries.begin());
    }
}

void ChatBox::open(PlayerCharacter& player)
{
    if (_is_open)
        return;
    _is_open = true;
    _player = player;
    player.controls->windows.chat = true;
    _row->visible(true);
    _input->text("");
    call_at_frame_end([this] { _input->grab_focus(); });
}

void ChatBox::close()
{
    if (!std::exchange(_is_open, false))
        return;
    _row->visible(false);
    if (_player && _player->controls)
        _player->controls->windows.chat = false;
}

void ChatBox::_set_channel(const char* kind)
{
    _channel = kind;
    _channel_button->text(_channel == ChatKind::SAID ? "[Sagen]" : "[Team]");
    _input->grab_focus();
}

void ChatBox::_submit()
{
    const std::string line(trimmed(_input->text()));
    _input->text("");
    if (line.empty())
        return close();
    if (line[0] == '/' && !_command(line))
        return;
    if (line[0] != '/')
        _chat.send(_channel, "", line);
    close();
}

bool ChatBox::_command(const std::string& line)
{
    const std::vector<std::string> words = words_of(line);
    const std::string command = lower_case(words[0].substr(1));
    const std::string after(trimmed(words[1] + " " + words[2]));
    if (command == "s" || command == "say" || command == "t" || command == "team") {
        _set_channel(command[0] == 's' ? ChatKind::SAID : ChatKind::TEAM);
        if (!after.empty())
            _chat.send(_channel, "", after);
        return !after.empty();
    }
    if (command == "w" || command == "whisper") {
        if (words[2].empty()) {
            _notice("Flüstern: /w Name Text");
            return false;
        }
        _chat.send(ChatKind::WHISPER, words[1], words[2]);
        return true;
    }
    if (command == "mail") {
        if (!session(*this).realm) {
            _notice("Der Befehl /mail gilt nur im Realm.");
            return false;
        }
        const std::string action = lower_case(words[1]);
        if (action == "erneut")
            RealmSession::of(*this).mail.client_mail_action("erneut", "");
        else if (action == "aendern" && !words[2].empty())
            RealmSession::of(*this).mail.client_mail_action("aendern", words[2]);
        else
            _notice("E-Mail: /mail erneut (Bestätigungsmail nochmal senden)  ·  /mail aendern adresse");
        return true;
    }
    if (command == "duzide") {
        _chat.call_duzide();
        return true;
    }
    _notice(format("Unbekannter Befehl %s (möglich: /s /t /w Name Text /mail)", words[0]));
    return false;
}

bool ChatBox::key(const Key& key)
{
    if (!_is_open || (key.code != Keys::ESCAPE && key.code != Keys::BACK))
        return false;
    close();
    return true;
}
