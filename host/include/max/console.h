// The host's console. Texts are printf formats: data never goes in the place of a format.
#pragma once

#include <max/atoms.h>

#ifdef __cplusplus
extern "C" {
#endif

#if defined(__GNUC__)
#define MAX_PRINTF(text, first) __attribute__((format(printf, text, first)))
#else
#define MAX_PRINTF(text, first)
#endif

void post(const char* format, ...) MAX_PRINTF(1, 2);
void error(const char* format, ...) MAX_PRINTF(1, 2);

/** These functions post a text in the name of an object, which may be NULL. */
void object_post(struct object* x, const char* format, ...) MAX_PRINTF(2, 3);
void object_warn(struct object* x, const char* format, ...) MAX_PRINTF(2, 3);
void object_error(struct object* x, const char* format, ...) MAX_PRINTF(2, 3);
void object_bug(struct object* x, const char* format, ...) MAX_PRINTF(2, 3);

#ifdef __cplusplus
}
#endif
