#pragma once

#include "gui/layer.h"

class Button;
class ChatManager;
class Column;
class Label;
class PlayerCharacter;
class Row;
class TextField;

// The last lines of the chat over the picture, and the row in which the player writes.
class ChatBox : public Layer {
public:
    explicit ChatBox(ChatManager& chat);

    void open(PlayerCharacter& player);
    void close();
    bool is_open() const { return _is_open; }

    bool key(const Key&) override;

private:
    void ready() override;
    void frame(double seconds) override;
    void _add_line(const std::string& kind, const std::string& from, int team, const std::string& text);
    void _add_label(const std::string& text, Color color);
    void _notice(const std::string& text); // only here
    void _apply_layout();
    void _set_channel(const char* kind);
    void _submit();
    bool _command(const std::string& line); // false: there is more to write

    struct ChatEntry {
        Label* label;
        double time;
    };
    ChatManager& _chat;
    Handle<PlayerCharacter> _player;
    std::string _channel = "s";
    std::vector<ChatEntry> _entries; // oldest first
    Column* _lines = nullptr;
    Row* _row = nullptr;
    Button* _channel_button = nullptr;
    TextField* _input = nullptr;
    bool _is_open = false;
};
