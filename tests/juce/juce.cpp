// What the package asks of JUCE on a machine without a display: audio files written and read in every format,
// and components drawn into images.

#include <juce_audio_formats/juce_audio_formats.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <gtest/gtest.h>

TEST(Juce, AudioFilesComeBack)
{
    juce::AudioFormatManager formats;
    formats.registerBasicFormats();
    for (const char* extension : {"wav", "aiff", "flac", "ogg"}) {
        SCOPED_TRACE(extension);
        const juce::TemporaryFile file(juce::String(".") + extension);
        juce::AudioFormat* format = formats.findFormatForFileExtension(extension);
        ASSERT_NE(format, nullptr);

        juce::AudioBuffer<float> samples(2, 1000);
        samples.clear();
        samples.setSample(1, 500, 0.5f);
        {
            std::unique_ptr<juce::AudioFormatWriter> writer(
                format->createWriterFor(new juce::FileOutputStream(file.getFile()), 44100, 2, 16, {}, 0));
            ASSERT_NE(writer, nullptr);
            ASSERT_TRUE(writer->writeFromAudioSampleBuffer(samples, 0, 1000));
        }
        const std::unique_ptr<juce::AudioFormatReader> reader(formats.createReaderFor(file.getFile()));
        ASSERT_NE(reader, nullptr);
        juce::AudioBuffer<float> back(2, 1000);
        reader->read(&back, 0, 1000, 0, true, true);
        EXPECT_EQ(reader->lengthInSamples, 1000);
        EXPECT_NEAR(back.getSample(1, 500), 0.5f, 0.15f);
        EXPECT_NEAR(back.getSample(0, 500), 0.f, 0.1f);
    }
}

TEST(Juce, ComponentsDrawIntoImages)
{
    const juce::ScopedJuceInitialiser_GUI juceRuns;
    juce::Image image(juce::Image::ARGB, 60, 20, true);
    juce::Graphics graphics(image);
    juce::Label label({}, "MMMM");
    label.setBounds(0, 0, 60, 20);
    label.setColour(juce::Label::backgroundColourId, juce::Colours::red);
    label.setColour(juce::Label::textColourId, juce::Colours::blue);
    label.paintEntireComponent(graphics, false);
    int written = 0;
    for (int x = 0; x < 60; ++x) written += image.getPixelAt(x, 10).getBlue() > 100;
    EXPECT_EQ(image.getPixelAt(0, 0), juce::Colours::red);
    EXPECT_GT(written, 3);
}
