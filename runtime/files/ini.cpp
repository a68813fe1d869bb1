#include "files/ini.h"

#include "files/file.h"
#include "files/json.h"

#include <charconv>

namespace {

constexpr int DEEPEST = 50;

class Reader {
public:
    explicit Reader(std::string_view text) : _text(text)
    {
        if (_text.starts_with("\xEF\xBB\xBF")) // what some editors write in front
            _next = 3;
    }

    IniFile read()
    {
        IniFile file;
        Record section;
        bool is_in_section = false;
        for (_skip(ANY_LINE); !_is_at_end(); _skip(ANY_LINE)) {
            bool is_sound = false;
            if (_peek() == '[') {
                std::string name;
                is_sound = _read_header(name);
                section = file.sections.make_record(name);
                is_in_section = true;
            } else {
                std::string key;
                Value value;
                is_sound = _read_key(key) && _read_value(value, 0);
                if (!is_in_section)
                    section = file.sections.make_record("");
                is_in_section = true;
                section.set(key, std::move(value));
            }
            _skip(THIS_LINE);
            if (!is_sound || !(_is_at_end() || _peek() == '\n'))
                return {{}, _line()};
        }
        return file;
    }

private:
    enum Reach { THIS_LINE, ANY_LINE };

    bool _is_at_end() const { return _next >= _text.size(); }
    char _peek() const { return _is_at_end() ? '\0' : _text[_next]; }
    bool _take(char c)
    {
        bool is_there = !_is_at_end() && _text[_next] == c;
        _next += is_there;
        return is_there;
    }

    // Blanks and comments
    void _skip(Reach reach)
    {
        for (; !_is_at_end(); ++_next) {
            char c = _peek();
            if (c == ';' || c == '#') {
                _next = std::min(_text.find('\n', _next), _text.size());
                c = _peek();
            }
            if (_is_at_end() || !(c == ' ' || c == '\t' || c == '\r' || (c == '\n' && reach == ANY_LINE)))
                return;
        }
    }

    // A name may hold brackets itself: "[login/Beta [Test]]".
    bool _read_header(std::string& name)
    {
        std::size_t end = std::min(_text.find('\n', _next), _text.size());
        std::size_t last = _text.substr(0, end).rfind(']');
        if (last == _text.npos || last < _next)
            return false;
        name = _text.substr(_next + 1, last - _next - 1);
        _next = last + 1;
        return true;
    }

    bool _read_key(std::string& key)
    {
        if (_peek() == '"') {
            if (!_read_text(key))
                return false;
            _skip(THIS_LINE);
            return _take('=');
        }
        std::size_t end = _text.find_first_of("=\n", _next);
        if (end == _text.npos || _text[end] != '=')
            return false;
        std::string_view name = _text.substr(_next, end - _next);
        key = name.substr(0, name.find_last_not_of(" \t") + 1);
        _next = end + 1;
        return !key.empty();
    }

    bool _read_value(Value& value, int depth)
    {
        _skip(depth > 0 ? ANY_LINE : THIS_LINE);
        if (depth > DEEPEST)
            return false;
        if (_peek() == '"') {
            std::string text;
            bool is_read = _read_text(text);
            value = text;
            return is_read;
        }
        if (_take('[')) {
            Array list;
            value = list;
            return _read_entries(']', [&] {
                Value entry;
                bool is_read = _read_value(entry, depth + 1);
                list.append(std::move(entry));
                return is_read;
            });
        }
        if (_take('{')) {
            Record record;
            value = record;
            return _read_entries('}', [&] {
                std::string key;
                Value entry;
                if (!_read_text(key))
                    return false;
                _skip(ANY_LINE);
                bool is_read = _take(':') && _read_value(entry, depth + 1);
                record.set(key, std::move(entry));
                return is_read;
            });
        }
        return _read_word(value);
    }

    template<class ReadEntry>
    bool _read_entries(char end, ReadEntry read_entry)
    {
        for (_skip(ANY_LINE); !_take(end); _skip(ANY_LINE)) {
            if (!read_entry())
                return false;
            _skip(ANY_LINE);
            if (!_take(',') && _peek() != end)
                return false;
        }
        return true;
    }

    bool _read_text(std::string& text)
    {
        if (!_take('"'))
            return false;
        std::size_t from = _next;
        while (!_is_at_end() && _peek() != '"')
            _next += _peek() == '\\' ? 2 : 1;
        if (_is_at_end())
            return false;
        std::string_view written = _text.substr(from, _next++ - from);
        if (written.find_first_of("\\") == written.npos) {
            text = written;
            return true;
        }
        // The escapes are those of JSON, which knows no bare line breaks.
        std::string quoted = "\"";
        for (char c : written)
            quoted += c == '\n' ? "\\n" : c == '\t' ? "\\t" : c == '\r' ? "" : std::string(1, c);
        Value value = parse_json(quoted + '"');
        text = value.text();
        return value.is(Value::TEXT);
    }

    bool _read_word(Value& value)
    {
        std::size_t end = std::min(_text.find_first_of(" \t\r\n,]};#", _next), _text.size());
        std::string_view word = _text.substr(_next, end - _next);
        _next = end;
        if (word == "true" || word == "false") {
            value = word == "true";
            return true;
        }
        if (word == "null")
            return true;
        if (word.starts_with('+'))
            word.remove_prefix(1);
        const char* last = word.data() + word.size();
        std::int64_t whole = 0;
        if (auto read = std::from_chars(word.data(), last, whole); read.ptr == last && read.ec == std::errc()) {
            value = whole;
            return !word.empty();
        }
        double real = 0;
        auto read = std::from_chars(word.data(), last, real);
        value = real;
        return !word.empty() && read.ptr == last && read.ec == std::errc() && __builtin_isfinite(real);
    }

    int _line() const
    {
        int line = 1;
        for (char c : _text.substr(0, std::min(_next, _text.size())))
            line += c == '\n';
        return line;
    }

    std::string_view _text;
    std::size_t _next = 0;
};

bool is_plain_key(std::string_view key)
{
    return !key.empty() && key.find_first_of("=\n\r\"[;#\\") == key.npos && key.front() != ' ' && key.back() != ' ';
}

} // namespace

IniFile parse_ini(std::string_view text) { return Reader(text).read(); }

IniFile read_ini(const std::string& path)
{
    std::string text;
    return read_file(path, text) ? parse_ini(text) : IniFile{{}, IniFile::MISSING};
}

std::string to_ini(const Record& sections)
{
    std::string text;
    for (const auto& [name, section] : sections) {
        if (!text.empty())
            text += '\n';
        if (!name.empty()) {
            text += '[';
            for (char c : name) // a line break would start something else
                text += c == '\n' || c == '\r' ? ' ' : c;
            text += "]\n";
        }
        for (const auto& [key, value] : section.record()) {
            text += is_plain_key(key) ? key : to_json(key);
            text += '=';
            text += to_json(value);
            text += '\n';
        }
    }
    return text;
}

bool write_ini(const std::string& path, const Record& sections) { return write_file(path, to_ini(sections)); }

bool write_secret_ini(const std::string& path, const Record& sections)
{
    return write_file(path, to_ini(sections), Readers::ONLY_OWNER);
}
