/*
 * Decodes a sound file that is already in memory. libsndfile reads it through callbacks that act
 * on a `Reader`, and `DecodeClip` collects the result as interleaved floats.
 */
#include "Clip.h"

#include <sndfile.h>

#include <algorithm>
#include <stdexcept>

namespace Engine {

namespace {

struct Reader {
    std::string_view file;
    sf_count_t position = 0;

    sf_count_t Length() const { return static_cast<sf_count_t>(file.size()); }
    // Keeps the position within the file, so that the remaining length in `Read` is never
    // negative.
    sf_count_t Seek(sf_count_t offset, int from) {
        sf_count_t start = from == SEEK_CUR ? position : from == SEEK_END ? Length() : 0;
        return position = std::clamp<sf_count_t>(start + offset, 0, Length());
    }
    sf_count_t Read(void* target, sf_count_t count) {
        count = std::clamp<sf_count_t>(count, 0, Length() - position);
        std::copy_n(file.data() + position, count, static_cast<char*>(target));
        position += count;
        return count;
    }
};

SF_VIRTUAL_IO readerCalls{
    .get_filelen = [](void* reader) { return static_cast<Reader*>(reader)->Length(); },
    .seek = [](sf_count_t offset, int from, void* reader) { return static_cast<Reader*>(reader)->Seek(offset, from); },
    .read = [](void* target, sf_count_t count,
               void* reader) { return static_cast<Reader*>(reader)->Read(target, count); },
    .write = nullptr,
    .tell = [](void* reader) { return static_cast<Reader*>(reader)->position; }};

} // namespace

float Clip::Seconds() const {
    if (frequency < 1 || channels < 1)
        return 0;
    // For example, 88200 samples in 2 channels at a frequency of 44100 last 1 second.
    return static_cast<float>(static_cast<double>(samples.size()) / channels / frequency);
}

Clip DecodeClip(std::string_view file) {
    Reader reader{file};
    SF_INFO info{};
    // Declared after `reader`, so that it is closed while the reader that its callbacks use still
    // exists.
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound(sf_open_virtual(&readerCalls, SFM_READ, &info, &reader),
                                                      sf_close);
    if (!sound)
        throw std::runtime_error(sf_strerror(nullptr));

    Clip clip{.name = {}, .frequency = info.samplerate, .channels = info.channels, .samples = {}};
    constexpr std::size_t longest = 1 << 23;
    // Reads in parts, because the length and the number of channels that a file declares may be wrong.
    const sf_count_t atOnce = std::max(1, (1 << 16) / info.channels);
    std::size_t length = 0;
    // `count` is in frames, but `length` is in samples. With 2 channels, a full pass reads 32768
    // frames and adds 65536 samples, so the limit is reached after 128 passes.
    for (sf_count_t count = 1; count > 0 && length < longest;
         length += static_cast<std::size_t>(count * info.channels)) {
        clip.samples.resize(length + static_cast<std::size_t>(atOnce * info.channels));
        count = sf_readf_float(sound.get(), clip.samples.data() + length, atOnce);
    }
    // Each pass makes room for a full part, so the rest that was not filled is cut off.
    clip.samples.resize(length);
    if (sf_error(sound.get()) != SF_ERR_NO_ERROR)
        throw std::runtime_error(sf_strerror(sound.get()));
    return clip;
}

} // namespace Engine
