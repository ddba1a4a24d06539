// The whole host interface: what an external may call of the application that loads it.
#pragma once

#include <max/atoms.h>
#include <max/attributes.h>
#include <max/audio.h>
#include <max/buffers.h>
#include <max/console.h>
#include <max/dictionaries.h>
#include <max/files.h>
#include <max/objects.h>
#include <max/outlets.h>
#include <max/patcher.h>
#include <max/threads.h>
#include <max/time.h>
