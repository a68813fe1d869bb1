#pragma once

// Something to draw into that can be shown afterwards. Made anew when its size changes.
class PictureBuffer {
public:
    enum Format { BYTES, HALF_FLOATS };

    PictureBuffer() = default;
    PictureBuffer(const PictureBuffer&) = delete;
    PictureBuffer& operator=(const PictureBuffer&) = delete;
    ~PictureBuffer() { free(); }

    void fit(int width, int height, Format format = BYTES, bool has_depth = false);
    void free();
    void use() const; // the next draws go here
    void swap(PictureBuffer& other);
    void copy_to(const PictureBuffer& other) const; // of the same size
    void copy_depth_to(const PictureBuffer& other) const;

    unsigned frame_buffer = 0, color = 0, depth = 0;
    int width = 0, height = 0;

private:
    void _copy_to(const PictureBuffer& other, unsigned part) const;
    Format _format = BYTES;
};
