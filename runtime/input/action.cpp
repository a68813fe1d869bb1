#include "input/action.h"

#include <cstdio>
#include <cstdlib>

static std::vector<const Action*>& list()
{
    static std::vector<const Action*> actions;
    return actions;
}

Action::Action(const char* name, std::initializer_list<Binding> usual)
    : _name(name)
    , _number(static_cast<int>(list().size()))
    , _usual(usual)
{
    if (_number >= MOST || find(name)) { // before main(): nobody is there to hear an error
        std::fprintf(stderr, "Action \"%s\": %s\n", name, _number >= MOST ? "too many" : "declared twice");
        std::abort();
    }
    list().push_back(this);
}

const std::vector<const Action*>& Action::all() { return list(); }

const Action* Action::find(std::string_view name)
{
    for (const Action* action : list())
        if (action->name() == name)
            return action;
    return nullptr;
}
