// The envelope of many samples (their range and RMS), and a cache that finds it without reading them all.
//
// The cache divides the storage of a track into cells of equal length, joins every few cells into one of the
// next level, and so on. Any range of frames is then a few cells of each level and a few samples at its ends,
// whatever its length. A cell belongs to a place in storage, so cells stay valid while a ring moves on, and
// only the cells of changed frames are made anew. Samples that are not finite take no part.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <cmath>

struct Envelope
{
    float min = float(noValues.lower);
    float max = float(noValues.upper);
    float positiveSquares = 0; // of the samples from 0 up
    float negativeSquares = 0;
    int positives = 0;
    int negatives = 0;

    bool isEmpty() const { return min > max; }
    bool straddlesZero() const { return min < 0 && max > 0; }
    ValueRange range() const { return {min, max}; }
    double positiveRms() const { return positives > 0 ? std::sqrt(positiveSquares / float(positives)) : 0; }
    /** Below 0. */
    double negativeRms() const { return negatives > 0 ? -std::sqrt(negativeSquares / float(negatives)) : 0; }

    void add(const Envelope& other)
    {
        min = std::min(min, other.min);
        max = std::max(max, other.max);
        positiveSquares += other.positiveSquares;
        negativeSquares += other.negativeSquares;
        positives += other.positives;
        negatives += other.negatives;
    }
};

class EnvelopeCache
{
public:
    /** The cache of some data, shared by all views that show them. It keeps the track alive. Main thread. */
    static std::shared_ptr<EnvelopeCache> of(const WexaGuiInterface&, WexaData);

    explicit EnvelopeCache(std::unique_ptr<ChangeWatch> changes) : watch(std::move(changes)) {}

    /** Takes in what has changed. The functions below work on these frames, as long as they stay locked. */
    void update(const FrameData&);

    /** One envelope for each channel. */
    void getEnvelopes(FrameRange, Envelope* channels) const;
    /** The envelope of one channel, which must exist. */
    Envelope getEnvelopeAt(int channel, FrameRange) const;
    /** A frame near the given one. Ranges of about this length are quicker to look up if they end there. */
    int getNearestCut(int frame, double length) const;

private:
    struct Places;

    void renew(Places run, Places changed);
    void gather(Places, int firstChannel, int numChannels, Envelope*) const;

    std::unique_ptr<ChangeWatch> watch;
    FrameData frames;
    bool isComplete = true;                    // false after memory ran out during an update
    std::vector<std::vector<Envelope>> levels; // from the finest up; cell after cell, channel after channel
};
