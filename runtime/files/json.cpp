#include "files/json.h"

#include "files/file.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

namespace {

constexpr std::size_t DEEPEST = 200; // what comes from outside must not exhaust the stack

class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value result;

    bool null() override { return _add({}); }
    bool boolean(bool value) override { return _add(value); }
    bool number_integer(number_integer_t value) override { return _add(value); }
    bool number_unsigned(number_unsigned_t value) override
    {
        return value <= INT64_MAX ? _add(value) : _add(static_cast<double>(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return std::isfinite(value) && _add(value); }
    bool string(string_t& value) override { return _add(value); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return _open(Record()); }
    bool key(string_t& value) override
    {
        _keys.back() = value;
        return true;
    }
    bool end_object() override { return _close(); }
    bool start_array(std::size_t) override { return _open(Array()); }
    bool end_array() override { return _close(); }
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception&) override { return false; }

private:
    bool _add(Value value)
    {
        if (_lists.empty())
            result = std::move(value);
        else if (_lists.back().is(Value::ARRAY))
            _lists.back().array().append(std::move(value));
        else
            _lists.back().record().set(_keys.back(), std::move(value));
        return true;
    }
    bool _open(const Value& list)
    {
        _add(list);
        _lists.push_back(list);
        _keys.emplace_back();
        return _lists.size() <= DEEPEST;
    }
    bool _close()
    {
        _lists.pop_back();
        _keys.pop_back();
        return true;
    }

    std::vector<Value> _lists; // those still open, outermost first
    std::vector<std::string> _keys;
};

void write_text(std::string& to, std::string_view text)
{
    to += '"';
    for (char c : text) {
        switch (c) {
        case '"': to += "\\\""; break;
        case '\\': to += "\\\\"; break;
        case '\n': to += "\\n"; break;
        case '\r': to += "\\r"; break;
        case '\t': to += "\\t"; break;
        default:
            if (static_cast<unsigned char>(c) < 0x20) {
                constexpr char DIGITS[] = "0123456789abcdef";
                to += "\\u00";
                to += DIGITS[c >> 4];
                to += DIGITS[c & 15];
            } else
                to += c;
        }
    }
    to += '"';
}

void write_number(std::string& to, double number)
{
    if (!std::isfinite(number))
        number = 0;
    char buffer[32];
    std::string_view digits(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr - buffer);
    to += digits;
    if (digits.find_first_of(".e") == digits.npos)
        to += ".0"; // else it would come back as a whole number
}

class Writer {
public:
    explicit Writer(JsonStyle style) : _is_indented(style == JsonStyle::INDENTED) {}
    std::string text;

    void write(const Value& value)
    {
        switch (value.type()) {
        case Value::NOTHING: text += "null"; break;
        case Value::FLAG: text += value.flag() ? "true" : "false"; break;
        case Value::WHOLE: text += value.text(); break;
        case Value::REAL: write_number(text, value.number()); break;
        case Value::TEXT: write_text(text, value.text()); break;
        case Value::VECTOR: {
            Vector3 vector = value.vector();
            write(Array{vector.x, vector.y, vector.z});
            break;
        }
        case Value::COLOR: {
            Color color = value.color();
            write(Array{color.r, color.g, color.b, color.a});
            break;
        }
        case Value::ARRAY: {
            text += '[';
            bool is_first = true;
            for (const Value& entry : value.array()) {
                _next_entry(is_first);
                write(entry);
            }
            _close(']', is_first);
            break;
        }
        case Value::RECORD: {
            text += '{';
            bool is_first = true;
            for (const auto& [key, entry] : value.record()) {
                _next_entry(is_first);
                write_text(text, key);
                text += _is_indented ? ": " : ":";
                write(entry);
            }
            _close('}', is_first);
            break;
        }
        }
    }

private:
    void _next_entry(bool& is_first)
    {
        if (!is_first)
            text += ',';
        else
            ++_depth;
        is_first = false;
        _new_line();
    }
    void _close(char bracket, bool is_empty)
    {
        if (!is_empty) {
            --_depth;
            _new_line();
        }
        text += bracket;
    }
    void _new_line()
    {
        if (_is_indented)
            text.append("\n").append(_depth, '\t');
    }

    bool _is_indented;
    std::size_t _depth = 0;
};

} // namespace

Value parse_json(std::string_view text)
{
    Builder builder;
    bool is_read = nlohmann::json::sax_parse(text.begin(), text.end(), &builder);
    return is_read ? builder.result : Value();
}

Record read_json(const std::string& path)
{
    Value value = parse_json(read_file(path));
    return value.is(Value::RECORD) ? value.record() : Record();
}

std::string to_json(const Value& value, JsonStyle style)
{
    Writer writer(style);
    writer.write(value);
    if (style == JsonStyle::INDENTED)
        writer.text += '\n';
    return writer.text;
}
