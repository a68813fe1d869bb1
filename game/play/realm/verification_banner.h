#pragma once

#include "gui/layer.h"

class Label;
class RealmMail;

// At the top of the screen as long as the account's address is to be confirmed, and for news about it.
class VerificationBanner : public Layer {
public:
    explicit VerificationBanner(RealmMail& mail);

    static std::string remaining_text(double seconds); // "6 Tage 3 Std."

private:
    void frame(double seconds) override;

    RealmMail& _mail;
    Label& _label;
};
