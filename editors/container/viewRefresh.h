// What has to be brought up to date after a property of views has changed.
//
// Every property reaches the views in the same way (`EditorContainer::changeViews`); this record is all in which
// they differ. Nothing is rendered here, only marked, so asking for a little too much costs one rendering at most.
#pragma once

/** Whether the domain's bounds are taken from the data again, and what is shown of them afterwards. */
enum class DomainRefresh
{
    none,
    showAll,
    keepView,
    keepViewIfZoomed,
    keepViewIfShifted, // if anything else than the whole is shown
};

enum class RefreshedViews
{
    none,
    addressed,
    all
};

struct ViewRefresh
{
    RefreshedViews views = RefreshedViews::addressed; // rendered anew, with their rulers and all layers
    DomainRefresh domain = DomainRefresh::none;
    bool align = false;       // the value bounds have changed, and other views may have to follow
    bool narrow = false;      // the same, and aligned bounds may become narrower, too
    bool arrangement = false; // a view has become a tab or a part of the stack
    bool tabs = false;        // a view is to hide unless it is foremost, or no longer
    bool cursorLayer = false; // these three for changes that leave the views' own pictures as they are
    bool highlightLayer = false;
    bool progressLayer = false;
};
