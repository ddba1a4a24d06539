// Converts a container to a tree of named members and back. JSON files and the host's dictionaries are both
// made from this tree.
//
// The tree holds the names and info lists of the buffers, and for each track index its definition and the
// content of every buffer. Frames are listed in the order of time, also for ring tracks. In frames with row
// counts, only the rows in use are listed. This code doesn't know how a tree is stored: it passes the members
// to a writer one by one, and asks a reader for them. Counts and sizes that a tree announces are never
// trusted beyond the data that it holds.
#pragma once

#include "formats/fileOptions.h"
#include "formats/fileStatus.h"

#include <memory>

struct TavoContainer;

/** Receives the members of a tree in order. For elements of a list, the key is NULL. */
class TavoTreeWriter
{
public:
    virtual ~TavoTreeWriter() = default;

    virtual void beginObject(const char* key) = 0;
    virtual void beginList(const char* key) = 0;
    /** Ends the object or list that began last. */
    virtual void end() = 0;

    /** The value is an integer, a float, a symbol, or an atom of the type A_NOTHING: that stands for a frame
        without a label, which is different from an empty label. */
    virtual void put(const char* key, const t_atom& value) = 0;
    virtual void putFlag(const char* key, bool value) = 0;
};

/**
    Passes the members of the tree's top object to the writer. The caller begins and ends that object itself.
    An index below 0 means all buffers or tracks, and an index that is too large the last one. Of the options,
    only the range of frames is used. The caller holds the container lock for reading.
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

/** Reads a tree into a new container that no other thread knows yet. Answers TavoFileDone or
    TavoFileOutOfMemory. */
TavoFileStatus tavoTree_read(const TavoTreeObject& tree, TavoContainer* fresh);

/** Replaces everything in the container by what was read. The caller holds the container's lock for
    writing. */
void tavoTree_takeOver(TavoContainer* container, TavoContainer* read);
