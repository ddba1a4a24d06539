// Console texts of messages. The host's functions take no va_list, so texts are formatted here and passed on
// as the value of a "%s": a per cent sign in a name is then harmless.

#include "container/messages/context.h"

#include <cstdarg>
#include <cstdio>
#include <string>

namespace {

std::string formatted(const char* format, va_list arguments)
{
    va_list again;
    va_copy(again, arguments);
    std::string text(std::vsnprintf(nullptr, 0, format, again), '\0');
    va_end(again);
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

}

void tavoContext_error(const TavoContext& context, const char* format, ...)
{
    if (!context.verbose) return;
    va_list arguments;
    va_start(arguments, format);
    object_error(context.warn, "%s", formatted(format, arguments).c_str());
    va_end(arguments);
}

void tavoContext_warn(const TavoContext& context, const char* format, ...)
{
    if (!context.verbose) return;
    va_list arguments;
    va_start(arguments, format);
    object_warn(context.warn, "%s", formatted(format, arguments).c_str());
    va_end(arguments);
}

void tavoContext_report(const TavoContext& context, const t_symbol* selector, const char* problem)
{
    if (!selector) return;
    if (const t_symbol* name = context.data->name)
        tavoContext_error(context, "%s in %s message to Tavo container %s", problem, selector->s_name,
                          name->s_name);
    else
        tavoContext_error(context, "%s in %s message", problem, selector->s_name);
}
