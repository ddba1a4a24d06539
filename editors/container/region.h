// The region: a stretch of the domain that a patch sets or the mouse drags out, and that all views draw.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <optional>

class EditorContainer;

class Region
{
public:
    explicit Region(EditorContainer& container) : container(container) {}

    bool hasRegion() const { return isSet; }
    ValueRange getRegion() const { return bounds; }
    /** Sets the region without telling the patch. */
    void setRegion(ValueRange);
    void clearRegion();
    void outputRegion() const;

    /** Starts a new region, or with `extend` takes hold of the nearer end of the one that is there. */
    void beginRegion(double position, bool extend);
    void dragRegion(double pressed, double current);
    /** Moves the region that there is to other ends, or as near to them as the mouse may take it. */
    void moveRegion(ValueRange);

private:
    /** How far the mouse can move a region: from 0, or the start of data that begin earlier, to the end of the
        data, or of what is shown. */
    ValueRange getReach() const;
    void tellChange() const;

    EditorContainer& container;
    ValueRange bounds;
    bool isSet = false;
    std::optional<double> anchor; // the end that a drag leaves where it is
};
