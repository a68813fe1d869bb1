#pragma once

// What lights see: depths only, compared by the shader. Parts of it are drawn one by one.
class DepthPicture {
public:
    DepthPicture() = default;
    DepthPicture(const DepthPicture&) = delete;
    DepthPicture& operator=(const DepthPicture&) = delete;
    ~DepthPicture();

    void make(int width, int height);       // also anew in another size
    void use(int x, int y, int size) const; // the next draws go to that square, which is emptied
    unsigned texture() const { return _texture; }

private:
    unsigned _texture = 0, _frame_buffer = 0;
};
