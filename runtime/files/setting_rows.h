#pragma once

#include "base/value.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

// What a settings file keeps of a struct, a row each, with its bounds:
//
//     static const SettingRows<TouchSettings> ROWS = {
//         {"gyro_enabled", &TouchSettings::gyro_enabled},
//         {"opacity", &TouchSettings::opacity, 0.15, 1},
//     };
//     ROWS.read(read_ini(path).sections.record("touch"), *this);
//     write_ini(path, {{"touch", ROWS.written(*this)}});
//
// What is missing, or no number where one belongs, leaves the value as it was.
template<class Owner>
class SettingRows {
public:
    class Row {
    public:
        template<class Type>
        Row(const char* key, Type Owner::*member, double least = -std::numeric_limits<double>::infinity(),
            double most = std::numeric_limits<double>::infinity())
            : read([=](const Record& stored, Owner& owner) {
                Type& value = owner.*member;
                if constexpr (std::is_same_v<Type, bool>)
                    value = stored.flag(key, value);
                else if constexpr (std::is_same_v<Type, std::string>)
                    value = stored.text(key, value);
                else if constexpr (std::is_same_v<Type, double>) {
                    if (const double number = stored.number(key, value); std::isfinite(number))
                        value = std::clamp(number, least, most);
                } else // a whole number or an enum
                    value = static_cast<Type>(
                        std::clamp<double>(stored.whole(key, static_cast<int>(value)), least, most));
            })
            , write([=](Record& stored, const Owner& owner) { stored.set(key, owner.*member); })
        {
        }

        std::function<void(const Record&, Owner&)> read;
        std::function<void(Record&, const Owner&)> write;
    };

    SettingRows(std::initializer_list<Row> rows) : _rows(rows) {}

    void read(const Record& stored, Owner& owner) const
    {
        for (const Row& row : _rows)
            row.read(stored, owner);
    }
    Record written(const Owner& owner) const
    {
        Record stored;
        for (const Row& row : _rows)
            row.write(stored, owner);
        return stored;
    }

private:
    std::vector<Row> _rows;
};
