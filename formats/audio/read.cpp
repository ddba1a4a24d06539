// Reads an audio file. The samples go into a new track, which is then added to a buffer, replaces the
// target's track, or is appended to the target's frames. After that the track gets its info entries, from the
// file and from the message.

#include "core/support/units.h"
#include "core/track/attrs.h"
#include "core/track/listeners.h"
#include "core/track/resampled.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/audio/decoder.h"
#include "formats/audio/file.h"
#include "formats/audio/markers.h"
#include "formats/audio/metadata.h"
#include "formats/audio/originals.h"
#include "formats/audio/paths.h"

#include <cmath>

namespace {

void noteFile(TavoTrack* track, const char* path)
{
    tavoFile_setInfo(track, "FileName", tavoAtom_fromSym(tavoAudioFile_baseName(path, true)));
    tavoFile_setInfo(track, "FilePath", tavoAtom_fromSym(tavoAudioFile_folderPath(path)));
}

/** The file's metadata, with the cues of the frames that are read. */
TavoMetadata metadataOf(const TavoAudioDecoder& decoder, TavoIndexRange frames)
{
    const juce::StringPairArray& entries = decoder.metadata();
    TavoMetadata metadata;
    for (int i = 0; i < entries.size(); ++i) metadata[entries.getAllKeys()[i]] = entries.getAllValues()[i];
    metadata.erase("MetaDataSource"); // that is JUCE's note, not the file's
    tavoAudioFile_cutMarkers(metadata, frames, int(std::min<int64_t>(decoder.numFrames(), INT_MAX)));
    return metadata;
}

/** Sets the track's info entries. */
void describe(TavoTrack* track, const char* path, TavoTrackAttrs* attributes, const TavoMetadata& metadata)
{
    noteFile(track, path);
    tavoFile_setInfo(track, "AudioFile", tavoAtom_fromLong(1));
    tavoFile_applyAttrs(attributes, track);
    tavoAudioFile_setMetadata(track, metadata);
}

TavoFileStatus addWithMarkers(TavoFileTarget& target, TavoTrack* track, TavoTrack* markers, t_symbol* name)
{
    TavoPlacing placing(target);
    if (!placing.openBufferForTrack(name)) return TavoFileOutOfMemory;
    if (const TavoFileStatus status = placing.addTrack(track, name); status || !markers) return status;

    const int trackIndex = target.trackIndex;
    t_symbol* markersName = name ? gensym((std::string(name->s_name) + "-markers").c_str()) : nullptr;
    if (const TavoFileStatus status = placing.addTrack(markers, markersName)) return status;
    t_symbol* column = gensym("cue");
    tavoFile_nameColumns(target, {&column, 1});
    target.trackIndex = trackIndex;
    return TavoFileDone;
}

/** The room that the message asks for, in frames; below 0: as much as is needed. A time counts at the rate
    that the message gives, or else at that of the track. */
int takeRoom(TavoTrackAttrs* attributes, double rate)
{
    const int room = tavoTrackAttrs_takeLong(attributes, TavoAttrMaxSize, -1);
    if (room < 0 || attributes->maxSizeUnit == TavoUnitNone || attributes->sampleRate > TavoNotGiven)
        return room;
    return tavoUnit_toFrames(attributes->maxSizeValue, attributes->maxSizeUnit, rate);
}

class Reader
{
public:
    Reader(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes, TavoAudioDecoder& decoder,
           const TavoFileOptions& options)
        : target(target), path(path), attributes(attributes), decoder(decoder), options(options), old(target),
          appends(old.exists && target.append && old.size > 0),
          maxSize(takeRoom(attributes, appends ? old.sampleRate : decoder.sampleRate())),
          name(tavoFile_takeName(attributes))
    {}

    TavoFileStatus read(TavoIndexRange channels, TavoIndexRange frames)
    {
        if (!decode(channels, frames)) return TavoFileOutOfMemory;
        if (sound.track->size < 1) return TavoFileReadWrite;
        tavoTrack_setSampleRate(sound.track.get(), decoder.sampleRate());
        metadata = metadataOf(decoder, frames);
        if (options.loadMarkers && old.exists) missesMarkers = tavoAudioFile_hasCuePoints(metadata);
        if (appends) return append();

        // An empty track that a sound is appended to already has a place in time.
        if (target.append && old.exists) tavoTrack_setSampleOffset(sound.track.get(), old.sampleOffset);
        describe(sound.track.get(), path, attributes, metadata);
        // When info entries from the message name another file, the sound can't be read again from there.
        sound.isWholeFile =
            tavoAudioFile_pathOf(sound.track.get()) == path && channels.count == decoder.numChannels() &&
            sound.track->size == decoder.numFrames() && sound.track->sampleRate == decoder.sampleRate();
        if (sound.isWholeFile) tavoAudioFile_noteOriginal(sound.track.get());
        return old.exists ? TavoPlacing(target).replaceTrack(sound.track.get()) : add();
    }

    TavoSound sound;
    bool missesMarkers = false; // they were asked for, but the sound goes into a track that is there

private:
    bool decode(TavoIndexRange channels, TavoIndexRange frames)
    {
        const int room = options.room >= frames.count ? options.room : tavoFile_capacityFor(frames.count);
        // When the sound is appended, `maxSize` also counts the frames that are there: `append` applies it.
        TavoTrackLayout layout{.capacity = maxSize < 0 || appends ? room : maxSize, .cols = channels.count};
        if (appends && channels.count > int64_t(old.layout.rows) * old.layout.cols)
            tavoFile_noteLosses(target, target.trackIndex, 1 << TavoLossColumns);
        if (appends && old.layout.cols > 0) {
            layout.rows = old.layout.rows;
            layout.cols = old.layout.cols;
        }
        sound.track = tavoFile_newTrack(layout);
        if (!sound.track) return false;
        frames.count = std::min(frames.count, sound.track->capacity);
        decoder.read(channels, frames, sound.track.get());
        return true;
    }

    /** Appends the file's frames to the target's track, which keeps its sample rate. They are resampled to
        that rate if the options ask for it. */
    TavoFileStatus append()
    {
        bool isOtherRate = !old.layout.timeTags && old.sampleRate != decoder.sampleRate();
        if (options.resample && isOtherRate)
            if (TavoTrack* resampled = tavoTrack_newResampled(sound.track.get(), old.sampleRate)) {
                sound.track.reset(resampled);
                isOtherRate = false;
            }

        TavoPlacing placing(target);
        const TavoTrack* there = placing.track();
        if (!there) return TavoFileFailed;
        TavoTrackLayout layout = TavoTrackLayout::of(there);
        layout.capacity = maxSize;
        const double shift = there->timeTags ? tavoTrack_getLastTime(there) : 0.0;
        moveBehind(there);
        if (const TavoFileStatus status = placing.appendFrames(sound.track.get(), layout, shift))
            return status;
        sound.track = tavoFile_hold(placing.track());
        describe(sound.track.get(), path, attributes, metadata);
        tavoTrack_changed(sound.track.get());
        return isOtherRate ? TavoFileOtherRate : TavoFileDone;
    }

    /** Puts the file's cue points and loops behind those of a track to which its frames are appended. */
    void moveBehind(const TavoTrack* there)
    {
        const double ratio = sound.track->sampleRate / decoder.sampleRate(); // 1 unless it was resampled
        tavoAudioFile_moveMarkers(metadata, [=](int32_t frame) {
            return std::optional(there->pendingSize + int32_t(std::lround(frame * ratio)));
        });
        tavoAudioFile_addEarlierMarkers(metadata, tavoAudioFile_getMetadata(there).entries);
    }

    TavoFileStatus add()
    {
        TavoOwnedTrack markers;
        if (options.loadMarkers && !tavoAudioFile_readMarkers(metadata, sound.track.get(), &markers))
            return TavoFileOutOfMemory;
        if (markers) {
            noteFile(markers.get(), path);
            tavoFile_setInfo(markers.get(), "gui", tavoAtom_fromSym(gensym("markers")));
        }
        return addWithMarkers(target, sound.track.get(), markers.get(), name);
    }

    TavoFileTarget& target;
    const char* path;
    TavoTrackAttrs* attributes;
    TavoAudioDecoder& decoder;
    const TavoFileOptions& options;
    TavoMetadata metadata;
    const TavoTargetTrack old;
    const bool appends;
    const int maxSize; // below 0: as much as is needed
    t_symbol* name;
};

}

int tavoAudioFile_read(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes,
                       const TavoFileOptions& options, TavoSound* sound)
{
    TavoAudioDecoder decoder(path);
    if (!decoder.isOpen()) return TavoFileCannotOpen;
    const int length = int(std::min<int64_t>(decoder.numFrames(), INT_MAX));
    const auto channels =
        TavoIndexRange::part(options.startChannel, options.numChannels, decoder.numChannels());
    const auto frames = TavoIndexRange::part(options.startFrame, options.numFrames, length);
    if (decoder.lacksAllFrames()) return TavoFileReadWrite;
    if (frames.count < 1 || channels.count < 1) return TavoFileEmpty;

    Reader reader(target, path, attributes, decoder, options);
    const TavoFileStatus status = reader.read(channels, frames);
    if (status < TavoFileDone) return status;
    if (sound) *sound = std::move(reader.sound);
    if (decoder.isDamaged()) return TavoFilePartly;
    return status == TavoFileDone && reader.missesMarkers ? TavoFileMissingMarkers : status;
}

TavoAudioFileInfo tavoAudioFile_getInfo(const char* path)
{
    const TavoAudioDecoder decoder(path);
    if (!decoder.isOpen()) return {};
    return {decoder.numChannels(), decoder.numFrames(), decoder.sampleRate()};
}
