/*
 * Brings a front end up with the object and takes it down with it. The root is set before the
 * startup folders are made, and the platform is identified before its profile chooses the ASICs to
 * start.
 */
#pragma once

// An instrument's front end, driven through its registers, with its files in the board's folder.

#include "hardware/chips/asic_startup.h"
#include "hardware/chips/fpga.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "runtime/folder_tree.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"
#include "tests/board/powered_board.h"

namespace orvista {

struct tFrontEndBoard : PoweredBoard {
    explicit tFrontEndBoard(const std::string& model) : PoweredBoard(model) {
        tRunSettings settings = mBefore;
        settings.root = root.string();
        SetRunSettings(settings);
        REQUIRE(CreateStartupFolders());
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        SetDefaultFactors(FrameCal());
        Run("clock speed=1000");  // relays take their time
        Fpga().Init(true);
        StartAsics(PlatformProfile().asics);
        for (const eChanId source : {eChanId::ch1, eChanId::ch2, eChanId::ch3, eChanId::ch4, eChanId::ext})
            ChanFrontEnd(source) = {source};
        StartFrontEnd();
    }
    // Runs ahead of PoweredBoard's destructor, so the board still exists while the front end
    // stops.
    ~tFrontEndBoard() {
        StopFrontEnd();
        Fpga().ShutDown();
        SetRunSettings(mBefore);
    }

private:
    // Initialised before the constructor's body, so it holds the settings from before the change.
    const tRunSettings mBefore = RunSettings();
};

}  // namespace orvista
