#pragma once

// The hardware as it starts with the instrument, signals drawn by the test, and the instants at which it triggers.

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <vector>

#include "board/acquisition.h"
#include "hardware/acquisition/hardware_manager.h"
#include "hardware/chips/asic_access.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"
#include "tests/board/powered_board.h"

namespace orvista {

// A change of level around a time. Times in ns.
struct tStep {
    double at, volts, length = 1;
};

struct tTriggeringInstrument : PoweredBoard {
    static constexpr double period = 10e-6;

    explicit tTriggeringInstrument(const std::string& configuration = "") : PoweredBoard(configuration) {
        SetBoardId(DecodeBoardId(ReadBoardVoltages()));
        IdentifyPlatform(BoardId());
        HwMgr().Open();
        HwMgr().Init();
        for (const eChanId source :
             {eChanId::ch1, eChanId::ch2, eChanId::ch3, eChanId::ch4, eChanId::ext, eChanId::d0, eChanId::d8})
            ChanFrontEnd(source) = {source};
        StartFrontEnd();
        TrigDriver().Init();
        // What channels 1 to 3 and the logic inputs see.
        for (const char* plug :
             {"ch1 demo", "ch2 wavegen", "ch3 calibrator", "d0 demo", "d1 wavegen", "d2 calibrator", "ext wavegen"})
            REQUIRE(Run(std::string("input ") + plug) == "ok");
    }
    ~tTriggeringInstrument() {
        CounterDriver().Stop();
        HwMgr().ShutDown();
        StopFrontEnd();
    }

    // The three signals of the test, 0 V where nothing is drawn. They repeat every 10 us.
    void Draw(int signal, const std::vector<tStep>& steps) {
        constexpr board::Output outputs[] = {board::Output::demo, board::Output::wavegen, board::Output::calibrator};
        std::vector<board::Point> points{{0, 0}};
        for (const tStep& step : steps) {
            points.push_back({(step.at - step.length / 2) * 1e-9, points.back().volts});
            points.push_back({(step.at + step.length / 2) * 1e-9, step.volts});
        }
        const auto lock = board::Lock();
        const board::SignalPtr drawn = board::MakeDrawn(std::move(points), period);
        (*this)->Get<board::PatchPanel>().SetOutput(outputs[signal], drawn);
        if (signal == 2) (*this)->Get<board::PatchPanel>().SetOutput(board::Output::generatorSync, drawn);
    }

    // Arms at `count` places spread over the signals' period; gives the places at which it triggers, in ns, as the time
    // axis has them.
    std::vector<double> Triggers(int count, double period = tTriggeringInstrument::period) {
        const auto onBoard = [](auto action) {
            const auto lock = board::Lock();
            return action(*board::Powered(), board::Powered()->Get<board::Acquisition>());
        };
        const auto place = [period](board::Time time) { return std::fmod(board::Seconds(time), period); };
        std::vector<double> places;
        for (int i = 0; i < count; ++i) {
            const auto before = onBoard([&](board::Board& board, board::Acquisition& acquisition) {
                board.SetClockSpeed(0);
                board.Advance(board::FromSeconds(2 * period + period * i / count - place(board.Now())));
                return acquisition.Last();
            });
            Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 1);
            onBoard([&](board::Board& board, board::Acquisition& acquisition) {
                for (int patience = 0; patience < 100 && acquisition.Last() == before; ++patience)
                    board.Advance(board::FromSeconds(std::min(20 * period, 1e-3)));
                if (acquisition.Last() != before)
                    places.push_back(place(acquisition.Last()->analog.trigger - TrigDriver().Lateness()) * 1e9);
                board.SetClockSpeed(1);
            });
        }
        return places;
    }
};

}  // namespace orvista
