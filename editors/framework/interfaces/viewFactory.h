// How the editor container, the widgets and other views make a view without including its class.
//
// Each view defines its creator in its own folder. Only the table in editors/views/factory.cpp names the
// creators; all other code calls `createView`.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

#include <memory>

class WexaContainer;
class WexaEditor;
class WexaEditorListener;

/** What a view shows, through which table it reads it, where it lives and whom it tells. Nothing is owned. */
struct ViewBinding
{
    WexaData data;
    const WexaGuiInterface& table;
    WexaContainer& container;
    WexaEditorListener& listener;
};

/** The view that goes with the name of the binding's table, or null if there is none. */
std::unique_ptr<WexaEditor> createView(const ViewBinding&);

using ViewCreator = std::unique_ptr<WexaEditor>(const ViewBinding&);

ViewCreator createWaveEditor, createMultiwaveEditor, createPixelsEditor, createSonogramEditor;
ViewCreator createBpfEditor, createMultibpfEditor, createSplineEditor;
ViewCreator createMarkersEditor, createIndexChooserMarkersEditor;
ViewCreator createMatrixEditor, createSummaryEditor;
ViewCreator createScatterplotEditor, createScoreEditor, createTracesEditor;
