#pragma once

// The ways through the ASICs to the serial decoders and from these to storage. The last ASIC's own decoders are used,
// and its outputs lead to those of the FPGA; a master before it passes signals on by its outputs.

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "controls/signal_sources.h"
#include "hardware/setup/acquisition_factors.h"
#include "registers/serial_decoders.h"

namespace orvista {

constexpr int ownComparator = -1;  // the one that buses with a single level read

class cSerialRouting {
public:
    void Build();  // once the ASICs answer

    // Nothing is routed. The first output lines can be kept for a decoder that has fixed ones.
    void Restart(int linesKept = 0);

    // Switches the source's comparator on, too. A source has one output however many decoders use it.
    int AllocRoutingSlot(eChanId source, int comparator = ownComparator);              // the FPGA's line
    void SetSerialOutputSource(eChanId source, int line);                              // one that was kept
    void RouteTriggerSource(eChanId source, reg::eDecoderInput input, int place = 0);  // to an ASIC's decoder

    // The next of the four buses, for a decoder of the ASIC or of the FPGA.
    int ConnectBus(reg::eBusOutput decoder);
    int ConnectBus(reg::eFpgaDecoder decoder);
    void EnableBus(int bus);  // its words are stored

    // Which buses are stored.
    void SetLogicStore(const tSerialLanes& lanes);

    std::string DumpRoutingTables() const;

private:
    static constexpr int notRouted = -1;

    int LastAsic() const;
    static int ComparatorOf(eChanId source);
    int NextBus();
    std::optional<int> TakeOutput(int asic, std::uint32_t code);
    std::optional<std::uint32_t> CodeOnLastAsic(eChanId source, int comparator);
    void SetOutput(int asic, int output, std::uint32_t code);
    void SetBusOutput(int asic, std::uint32_t value, int bus);

    std::array<std::array<int, 2>, kSources> mMasterSlots{}, mLastSlots{};  // by source and comparator
    std::array<int, 2> mNextOutput{};                                       // by ASIC
    int mNextBus = 0;
};

cSerialRouting& SerialRouting();

}  // namespace orvista
