// A container as a tree of named members: what JSON files and the host's dictionaries have in common.
//
// The tree has the buffers' names and info lists, and for each track index a definition and the content of
// every buffer. Frames stand in their order in time, also those of a ring, and frames with row counts are
// packed to the rows in use. Nothing here knows how a tree is stored: a writer is told its members one by
// one, and a reader is asked for them. What a tree announces is never trusted, only what it holds.
#pragma once

#include "formats/fileOptions.h"
#include "formats/fileStatus.h"

#include <memory>

struct TavoContainer;

/** Is told the members of a tree in order. Inside a list the key is NULL. */
class TavoTreeWriter
{
public:
    virtual ~TavoTreeWriter() = default;

    virtual void beginObject(const char* key) = 0;
    virtual void beginList(const char* key) = 0;
    /** Ends the object or list that began last. */
    virtual void end() = 0;

    /** An integer, a float, a symbol, or nothing: a frame without a label, which isn't one with an empty label. */
    virtual void put(const char* key, const t_atom& value) = 0;
    virtual void putFlag(const char* key, bool value) = 0;
};

/**
    Tells the members of the tree's top object, which is the writer's to begin and end. An index below 0 means
    all, one too large the last. Of the options it knows the range of frames. The caller holds the container
    lock for reading.
*/
void tavoTree_write(TavoTreeWriter& writer, const TavoContainer* container, int buffer = -1,
                    int trackIndex = -1, const TavoFileOptions& options = {});

class TavoTreeObject;

/** A list in a tree. Indices are below its size; an element of another kind than asked for is NULL or 0. */
class TavoTreeList
{
public:
    virtual ~TavoTreeList() = default;

    virtual int size() const = 0;
    virtual double number(int i) const = 0;
    virtual t_symbol* text(int i) const = 0;
    /** As the value of an info entry: an integer, a float or a symbol. */
    virtual t_atom value(int i) const = 0;
    virtual std::unique_ptr<TavoTreeList> list(int i) const = 0;
    virtual std::unique_ptr<TavoTreeObject> object(int i) const = 0;
};

/** An object in a tree. A member that is missing, or of another kind than asked for, is NULL or `missing`. */
class TavoTreeObject
{
public:
    virtual ~TavoTreeObject() = default;

    /** Flags are numbers, too. */
    virtual double number(const char* key, double missing) const = 0;
    virtual t_symbol* text(const char* key) const = 0;
    virtual std::unique_ptr<TavoTreeList> list(const char* key) const = 0;
};

/** Fills a fresh container that nobody else knows yet. Done, or out of memory. */
TavoFileStatus tavoTree_read(const TavoTreeObject& tree, TavoContainer* fresh);

/** Puts what was read in place of all that a container holds. The caller holds its lock for writing. */
void tavoTree_takeOver(TavoContainer* container, TavoContainer* read);
