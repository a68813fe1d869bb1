#pragma once

#include <type_traits>
#include <utility>

struct SharedLife {
    int holders;
    void* object;
    void (*drop)(void*);
};

// Kept as long as anybody holds it. As std::shared_ptr, without its header; worker threads may hold it too.
// For what many use and nobody changes after loading: meshes, pictures, materials, models.
template<class T>
class Shared {
public:
    Shared() = default;
    Shared(std::nullptr_t) {}
    explicit Shared(T* object)
        : _object(object)
        , _life(object ? new SharedLife{1, const_cast<std::remove_const_t<T>*>(object),
                    [](void* o) { delete static_cast<T*>(o); }}
                       : nullptr)
    {
    }
    Shared(const Shared& other) : _object(other._object), _life(other._life) { _hold(); }
    template<class Other, class = std::enable_if_t<std::is_convertible_v<Other*, T*>>>
    Shared(const Shared<Other>& other) : _object(other._object)
                                       , _life(other._life)
    {
        _hold();
    }
    Shared(Shared&& other) noexcept { swap(other); }
    Shared& operator=(Shared other) noexcept
    {
        swap(other);
        return *this;
    }
    ~Shared()
    {
        if (_life && __atomic_sub_fetch(&_life->holders, 1, __ATOMIC_ACQ_REL) == 0) {
            _life->drop(_life->object);
            delete _life;
        }
    }

    T* get() const { return _object; }
    T& operator*() const { return *_object; }
    T* operator->() const { return _object; }
    explicit operator bool() const { return _object; }
    bool operator==(const Shared& other) const { return _object == other._object; }
    int holders() const { return _life ? __atomic_load_n(&_life->holders, __ATOMIC_ACQUIRE) : 0; }
    void swap(Shared& other) noexcept
    {
        std::swap(_object, other._object);
        std::swap(_life, other._life);
    }

private:
    template<class>
    friend class Shared;
    void _hold() const
    {
        if (_life)
            __atomic_add_fetch(&_life->holders, 1, __ATOMIC_RELAXED);
    }

    T* _object = nullptr;
    SharedLife* _life = nullptr;
};

template<class T, class... Args>
Shared<T> share(Args&&... args)
{
    return Shared<T>(new T(std::forward<Args>(args)...));
}
