// The types that files use without declaring them.

#include "sdif/memory.h"
#include "sdif/parser.h"

#include <initializer_list>

namespace {

// Supplies type declarations in two separate ways. loadBuiltInTypes hands this text to the parser,
// which declares the types in a file handle. SdifCreatePredefinedTypes instead builds a smaller
// set in code and puts it into the two tables it is given, where types already present win. The
// two sets disagree in places: 1CHA has two columns in the text and four in the code, and 1FQ0 has
// other column names. A change to one set therefore does not reach the other.
constexpr const char* builtInTypes = R"(
1MTD 1NVT {NVTText}
1MTD 1TYP {TYPText}
1MTD 1IDS {IDSText}
1FTD 1NVT {1NVT NameValueTable;}
1FTD 1TYP {1TYP TypeDefinitions;}
1FTD 1IDS {1IDS StreamInfo;}
1MTD 1GAI {Gain}
1FTD 1GAI {1GAI Gain;}
1MTD IWIN {WindowIdentifier, WindowSize}
1MTD 1WIN {Samples}
1FTD 1WIN {IWIN WindowInfo; 1WIN Window;}
1MTD 1CHA {Channel1, Channel2}
1MTD 1FQ0 {Frequency, Confidence, Score, RealAmplitude}
1FTD 1FQ0 {1FQ0 FundamentalFrequencyEstimate;}
1MTD 1PIC {Frequency, Amplitude, Phase, Confidence}
1MTD 1TRC {Index, Frequency, Amplitude, Phase}
1MTD 1HRM {Index, Frequency, Amplitude, Phase}
1FTD 1PIC {1PIC PickedPeaks;}
1FTD 1TRC {1TRC SinusoidalTracks;}
1FTD 1HRM {1HRM HarmonicPartials;}
1MTD 1HRE {MeanDeltaFrequency, Harmonicity, WeightedHarmonicity}
1FTD 1HRE {1HRE HarmonicityEstimate;}
1MTD IENV {HighestBinFrequency, ScaleType, BreakFrequency}
1MTD 1ENV {Env}
1FTD 1ENV {IENV SpectralEnvelopeInfo; 1ENV SpectralEnvelope; 1GAI Gain;}
1MTD ITFC {SamplingRate, Order}
1MTD 1CEC {CepstralCoefficients}
1FTD 1CEC {1CEC CepstralCoefs;}
1MTD 1ARA {AutoRegressiveCoefficients}
1MTD 1ARK {ReflectionCoefficients}
1MTD 1ARR {AutoCorrelationCoefficients}
1FTD 1ARA {1GAI Gain; 1ARA ARACoefs;}
1FTD 1ARK {1GAI Gain; 1ARK ARKCoefs;}
1FTD 1ARR {1ARR ARRCoefs;}
1MTD 1FOF {Frequency, Amplitude, BandWidth, Tex, DebAtt, Atten, Phase}
1MTD 2RES {Frequency, Amplitude, DecayRate, Phase}
1MTD 1RES {Frequency, Amplitude, BandWidth, Saliance, Correction}
1MTD 1DIS {Distribution, Amplitude}
1FTD 1NOI {1DIS NoiseDistribution;}
1FTD 1FOB {1FQ0 FundamentalFrequencyEstimate; 1FOF Formants; 1CHA Channels;}
1FTD 1REB {1RES Filters; 1CHA Channels;}
1MTD ISTF {DFTPeriod, WindowDuration, FFTSize}
1MTD 1STF {Real, Imaginary}
1FTD ISTF {ISTF FourierTransformInfo;}
1FTD 1STF {ISTF FourierTransformInfo; 1STF FourierTransform; 1WIN Window;}
1MTD INRG {Scale, NormalisationFactor}
1MTD 1NRG {Energy}
1FTD 1NRG {INRG ScaleAndFactor; 1NRG Energy; IWIN WindowInfo; 1WIN Window;}
1MTD 1BND {LowerFrequencyLimit, UpperFrequencyLimit}
1FTD 1BND {1BND Bands;}
1MTD ITDS {SamplingRate}
1MTD 1TDS {Sample}
1MTD 1PEM {Identifier, Parameter1, Parameter2, Parameter3}
1MTD ITMR {Index, Frequency, Amplitude, Phase}
1MTD ITMI {Index}
1MTD 1BEG {Id}
1MTD 1END {Id}
1MTD 1SEG {Confidence}
1FTD 1SEG {1SEG Segmentation;}
1MTD 1LAB {Chars}
1FTD 1MRK {1BEG SegmentStart; 1END SegmentEnd; 1SEG Segmentation; 1LAB Label; 1PEM PeriodMarker;
           ITMR TransientMarkerRepresentation; ITMI TransientMarkerIdentifier;}
1MTD 1VUN {VoicingCoefficient}
1MTD 1VUF {CuttingFrequency}
1FTD 1VUV {1VUN VoicedUnvoicedNorm; 1VUF VoicedUnvoicedFreq;}
1MTD 1MID {Status, Data1, Data2}
1MTD 1SYX {Data}
1FTD 1MID {1MID MIDIEvent; 1SYX MIDISystemExclusive;}
1MTD EMPM {Value, Index}
1MTD EMJR {Record}
1FTD EFPM {EMPM Tableau; EMJR EndRecording;}
)";

// One component of a frame type: the signature of its matrix, still as text, and the component's
// name. It holds plain pointers and frees nothing; the lists below fill it with string literals.
struct CodedComponent
{
    const char* matrix;
    const char* name;
};

// Each column is added at the tail, so the order of the list sets the order of the columns.
// Returns null when the type cannot be created, which put accepts.
MatrixType* newMatrixType(const char* signature, std::initializer_list<const char*> columns)
{
    MatrixType* type = SdifCreateMatrixType(SdifStringToSignature(signature), nullptr);
    if (!type) return nullptr;
    for (const char* column : columns) SdifMatrixTypeInsertTailColumnDef(type, column);
    // Set after the last insertion, so that the finished type has 0 here whatever the insertions
    // did to it.
    type->ModifMode = 0;
    return type;
}

// Builds a frame type as newMatrixType builds a matrix type. The matrices are named by signature
// alone; this function does not check that their types exist.
FrameType* newFrameType(const char* signature, std::initializer_list<CodedComponent> components)
{
    FrameType* type = SdifCreateFrameType(SdifStringToSignature(signature), nullptr);
    if (!type) return nullptr;
    for (const auto& [matrix, name] : components) {
        SdifFrameTypePutComponent(type, SdifStringToSignature(matrix), name);
    }
    type->ModifMode = 0;
    return type;
}

/** Puts a new type into a table, or frees it when the table has one. */
template <class Type, class Kill>
void put(HashTable* table, Type* type, Kill kill)
{
    if (!type) return;
    // The search afterwards shows whether the table took this very object. If it finds another
    // type, or none, nobody else holds the new one and it is freed here.
    SdifHashTablePutInt4(table, type->Signature, type);
    if (SdifHashTableSearchInt4(table, type->Signature) != type) kill(type);
}

}

// A failure to build the string is printed and not returned, so the caller goes on with a handle
// that lacks these types.
void sdif::loadBuiltInTypes(SdifFile* file)
{
    SdifString* text = SdifStringNew();
    if (text && SdifStringAppend(text, builtInTypes)) {
        SdifFGetAllTypefromSdifString(file, text);
    } else {
        std::fputs("CANNOT APPEND THE TYPE DEFINITION STRING !!!! \n", stderr);
    }
    SdifStringFree(text);
}

// Of the handle, only its two type tables are used.
void SdifTakeCodedPredefinedTypes(SdifFile* file)
{
    SdifCreatePredefinedTypes(file->MatrixTypesTable, file->FrameTypesTable);
}

// Can be called on tables that are already filled. If 1FQ0 is there with four columns, it stays
// so, and the new three-column type is freed.
void SdifCreatePredefinedTypes(HashTable* matrixTypes, HashTable* frameTypes)
{
    const auto putMatrix = [=](const char* signature, std::initializer_list<const char*> columns) {
        put(matrixTypes, newMatrixType(signature, columns), SdifKillMatrixType);
    };
    putMatrix("1FQ0", {"Frequency", "Mode", "Hit"});
    putMatrix("1FOF", {"Frequency", "Amplitude", "BandWidth", "Tex", "DebAtt", "Atten", "Phase"});
    putMatrix("1CHA", {"Channel1", "Channel2", "Channel3", "Channel4"});
    putMatrix("1RES", {"Frequency", "Amplitude", "BandWidth", "Saliance", "Correction"});
    putMatrix("1DIS", {"Distribution", "Amplitude"});
    // The frame types refer to matrix types declared above, such as 1FQ0, 1FOF and 1CHA, so both
    // lists have to be kept in step.
    put(frameTypes, CreateF_1FOB(), SdifKillFrameType);
    put(frameTypes, CreateF_1REB(), SdifKillFrameType);
    put(frameTypes, CreateF_1NOI(), SdifKillFrameType);
}

// Makes a new object on each call. It belongs to the caller until a table takes it; null means
// that it could not be created.
FrameType* CreateF_1FOB(void)
{
    return newFrameType("1FOB",
                        {{"1FQ0", "PitchModeHit"}, {"1FOF", "Formants"}, {"1CHA", "FormantsChannels"}});
}

FrameType* CreateF_1REB(void)
{
    return newFrameType("1REB", {{"1RES", "Filters"}, {"1CHA", "FiltersChannels"}});
}

// The component is called NoiseInfo here but NoiseDistribution in the text, for the same 1DIS
// matrix.
FrameType* CreateF_1NOI(void)
{
    return newFrameType("1NOI", {{"1DIS", "NoiseInfo"}});
}
