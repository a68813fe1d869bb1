#pragma once

#include "base/shared.h"
#include "models/pixels.h"

// What a material shows on its surface. Read from its file and sent to the graphics chip when it is first drawn, so a
// server never reads one.
class Texture {
public:
    Texture() = default;
    explicit Texture(Pixels pixels);
    ~Texture();

    // Each file once in this program. Nothing, and one warning, when it is missing.
    static Shared<Texture> load(const std::string& path);

    // White, its alpha running from the centre to the edge through these stops.
    struct Stop {
        float at, alpha;
    };
    static Shared<Texture> radial(int size, const std::vector<Stop>& stops);

    const Pixels& pixels() const; // reads the file at the first call and keeps it; workers may call it, too
    void read_ahead() const;      // for a worker: whoever needs the pixels next finds them ready
    const std::string& path() const { return _path; } // of its file, as it was asked for; empty when made at run time
    bool has_pixels() const { return !_reading || _is_read; }
    void drop_pixels() { _pixels = {}; }
    Pixels read() const; // from its file, without keeping them: once on the chip most are never asked for again

    // One channel of whole reals instead of pixels, for tables that a shader reads: heights, masks.
    struct Table {
        int width = 0, height = 0;
        std::vector<float> values;
    };
    const Table& table() const { return _table; }
    void set_table(Table table);

    bool repeats = true;
    bool is_smooth = true; // else each pixel keeps its edges
    bool has_mipmaps = true;
    bool is_upside_down = false; // as the pictures of off-screen views are
    bool is_rich = false;        // finer than a small picture shows: software renderers take half of it
    bool is_only_shown = false;  // its pixels go as soon as they are on the chip
    bool has_normals = false;    // its third channel follows from the others; files say so by "_n" or "_normal"
    bool is_cut_out = false;     // smaller levels keep the share of solid pixels, so that far crowns don't thin out

    int version() const { return _version; } // grows with each change

private:
    struct Reading;
    std::string _path, _file;
    mutable Pixels _pixels;
    Reading* _reading = nullptr; // of a file
    mutable volatile bool _is_read = false;
    Table _table;
    int _version = 0;
};
