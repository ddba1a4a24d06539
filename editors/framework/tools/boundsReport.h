// Telling the patch which value bounds a hand has changed.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

#include <vector>

/** Lives as long as a step of a gesture. At its end the patch is told of each view that has other bounds than
    before, and in any case of the one that is given. */
class BoundsReport
{
public:
    explicit BoundsReport(const WexaContainer& container, ViewIndex always = {})
        : container(container), always(always), before(collect())
    {}
    BoundsReport(const BoundsReport&) = delete;
    BoundsReport& operator=(const BoundsReport&) = delete;

    ~BoundsReport()
    {
        const std::vector<Bounds> now = collect();
        auto* listener = container.getUnmutedListener();
        for (size_t i = 0; listener && i < std::min(now.size(), before.size()); ++i)
            if (now[i] != before[i] || int(i) == always.value)
                listener->editorNotification(ViewIndex(int(i)), "bounds");
    }

private:
    using Bounds = std::pair<ValueRange, std::vector<double>>; // of the view, and of its columns

    std::vector<Bounds> collect() const
    {
        std::vector<Bounds> all;
        for (int i = 0; i < container.getNumEditors(); ++i) {
            const WexaEditor& view = *container.getEditor(ViewIndex(i));
            all.emplace_back(view.getValueBounds(), view.getColumnBounds());
        }
        return all;
    }

    const WexaContainer& container;
    const ViewIndex always;
    const std::vector<Bounds> before;
};
