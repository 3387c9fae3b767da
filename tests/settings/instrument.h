/*
 * Lets a test change and read the instrument's settings as short texts, with real services running
 * on a simulated board. The constructor brings up folders, store, platform, services and the
 * settings engine in that order; the destructor takes the message hook away and stops the services
 * before the board goes. Set and Check share one parser, ForEach, which finds each named control
 * and hands it over with its index and value. Settings live in one global engine and messages
 * arrive through one global hook, so only one instrument can exist at a time.
 */
#pragma once

// An instrument whose settings act on a simulated board: drivers and settings are up, panel and remote control aren't.

#include <algorithm>
#include <cmath>
#include <sstream>
#include <vector>

#include "board/analog_front_end.h"
#include "controls/controls.h"
#include "controls/engine.h"
#include "controls/signal_sources.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "runtime/folder_tree.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/run_settings.h"
#include "runtime/secure_store.h"
#include "runtime/services.h"
#include "tests/acquisition/parked_path.h"
#include "tests/board/powered_board.h"

namespace orvista {

// Messages that answer a value which wasn't taken as it was.
constexpr eMessage limited = eMessage::valueOutOfRange, refused = eMessage::notAvailable,
                   absent = eMessage::wrongParameter;

struct tInstrument {
    PoweredBoard board;
    std::vector<eMessage> messages;  // that the user saw

    explicit tInstrument(const std::string& model = "model brask") : board(model), mServices(ServicesNeeded()) {
        // The board brings its own root folder, which has to be known before folders are created
        // and the store is opened.
        SetRunSettings({.root = board.root.string()});
        REQUIRE(CreateStartupFolders());
        OpenSecureStore();              // not what another instrument has left
        board.Run("clock speed=1000");  // relays take their time
        // The model is read from the board's voltages, as set by the model text given to the
        // constructor, and is known before the services start.
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        std::string error;
        REQUIRE_MESSAGE(mServices.Start(error), error);
        ctrl::cCtrlEngineOperator::Get().PowerOn({.useDefaults = true});
        Resolve();
        // Set last, so messages from starting up aren't collected. The hook holds this, so the
        // object must stay where it is until the destructor has replaced the hook.
        hooks::showMessage = [this](const tMessage& message) { messages.push_back(message.id); };
    }
    ~tInstrument() {
        // Comes first, because messages during the shutdown would otherwise be added to an object
        // that is going away.
        hooks::showMessage = [](const tMessage&) {};
        Settling().WaitSettled();  // the next board's clock starts anew
        mServices.Stop();
    }

    static void Resolve() { ctrl::ResolveChanges(false); }
    void Reset() {
        ctrl::cCtrlEngineOperator::Get().RecallDefault(true);
        Resolve();
        // After Resolve, so that messages caused by recalling the defaults are dropped as well.
        messages.clear();
    }

    // "chan1Scale=0.1 chan1Coupling=ac digitalBitState[3]=on chan1Overload": one after the other, each resolved, as
    // keys or commands would do it.
    static void Set(const std::string& changes) {
        // The kind of control decides how the text is read: as a number, a keyword, plain text, or
        // not at all for an action, which needs no "=". Resolving after every word lets a later
        // one meet the limits that an earlier one has brought about.
        ForEach(changes, [](ctrl::cCtrl& control, int mux, const std::string& value) {
            if (auto* number = dynamic_cast<ctrl::cContCtrl*>(&control)) number->SetNumber(std::stod(value), mux);
            if (auto* choice = dynamic_cast<ctrl::cEnumBaseCtrl*>(&control))
                choice->SetValue(ValueOf(*choice, value), mux);
            if (auto* text = dynamic_cast<ctrl::cStringCtrl*>(&control)) text->Set(value, mux);
            if (auto* action = dynamic_cast<ctrl::cMntCtrl*>(&control)) action->Set(mux);
            Resolve();
        });
    }
    // The same form: what the settings should be.
    static void Check(const std::string& values) {
        // Every word gets a check of its own, so one mismatch doesn't hide those after it.
        ForEach(values, [](ctrl::cCtrl& control, int mux, const std::string& value) {
            CAPTURE(control.Name());
            if (auto* number = dynamic_cast<ctrl::cContCtrl*>(&control))
                CHECK(number->Number(mux) == doctest::Approx(std::stod(value)).epsilon(1e-4));
            if (auto* choice = dynamic_cast<ctrl::cEnumBaseCtrl*>(&control))
                CHECK(choice->Value(mux) == ValueOf(*choice, value));
        });
    }
    // Hands the list over and leaves it empty, so that the next step can be checked by itself
    // without a Reset.
    std::vector<eMessage> TakeMessages() { return std::exchange(messages, {}); }

    // One acquisition. It is complete, and the instrument stopped, when this returns.
    static void Acquire() {
        Set("runMode=digitize");
        // Each REQUIRE ends the test, so nothing is read from the buffers if the acquisition
        // doesn't finish within 20 s or the reprocessing is turned down.
        REQUIRE(WaitForPark(std::chrono::seconds(20)) == eSigPathPass::digitized);
        Set("runMode=stop");
        REQUIRE(RequestSigPathReprocess());
    }
    static const tWaveBuffer& Screen(eChanId source) { return *GetSigWaveBuffer(source, eWaveType::screenMain); }
    static double VoltsAt(eChanId channel, double seconds) {
        const tWaveBuffer& buffer = Screen(channel);
        REQUIRE(buffer.HasSamples());
        // Takes the nearest sample: an index of 12.6 reads sample 13. The time must lie within the
        // buffer, as the index isn't clamped.
        const auto index = std::size_t(std::lround(buffer.time.IndexAt(seconds)));
        const bool points = buffer.format == eSampleFormat::points;
        // Buffers of points hold pairs, of which the first is used; the other format read here has
        // 16-bit codes. Both go through the buffer's scale.
        return buffer.scale.Volts(points ? buffer.Points()[index].first : buffer.Codes16()[index]);
    }

    // What a channel's converter makes of volts at the connector.
    double Code(eChanId channel, double volts) const {
        // recipe refers to data inside the board, so the lock has to last until the result is
        // worked out. With a zero of 128 and a gain of 50, 3 V would give 278 and is cut to 255.
        const auto lock = board::Lock();
        const auto& recipe = board->Get<board::AnalogFrontEnd>().Recipe(Number(channel));
        return std::clamp(recipe.zero + recipe.gain * volts, 0.0, 255.0);
    }
    // Volts at the connector around which a comparator switches.
    double TriggerVolts(eChanId channel, int comparator = 0) const {
        const auto lock = board::Lock();
        const auto& input = board->Get<board::AnalogFrontEnd>().TriggerInput(Number(channel), comparator);
        // The comparator has hysteresis; the middle of its two thresholds is the level: 0.3 and
        // 0.1 give 0.2.
        return (input.rises + input.falls) / 2;
    }

private:
    static int ValueOf(const ctrl::cEnumBaseCtrl& control, const std::string& keyword) {
        // Keywords of the control's table go first. Anything else must be a whole number, or
        // std::stoi throws and the test fails.
        const tEnumEntry* entry = FindEntry(control.Table(), keyword);
        return entry ? entry->value : std::stoi(keyword);
    }
    template <class Use>
    static void ForEach(const std::string& list, Use use) {
        // Words are split at white space, so a value can't contain any.
        std::istringstream words(list);
        for (std::string word; words >> word;) {
            // find gives npos, the largest value, for what is missing, so the smaller position
            // ends the name and a bare word is taken whole. In "digitalBitState[3]=on" the bracket
            // is at 15 and the equals sign at 18: the name is the first 15 characters and the
            // value begins at 19.
            const auto equals = word.find('='), bracket = word.find('[');
            const std::string name = word.substr(0, std::min(equals, bracket));
            ctrl::cCtrl* control = ctrl::cCtrlEngineOperator::Get().FindControl(name);
            REQUIRE_MESSAGE(control, name);
            // std::stoi stops at the closing bracket: "3]=on" gives 3. Without an index the
            // control's current one is meant.
            const int mux = bracket == word.npos ? ctrl::currentMux : std::stoi(word.substr(bracket + 1));
            use(*control, mux, equals == word.npos ? "" : word.substr(equals + 1));
        }
    }
    static std::vector<tService> ServicesNeeded() {
        std::vector<tService> services = RegisteredServices();
        // Keeps the order in which the services are registered and takes out those of other
        // places.
        std::erase_if(services, [](const tService& service) {
            return service.place != eService::settings && service.place != eService::hardware &&
                   service.place != eService::calibration && service.place != eService::analysis &&
                   service.place != eService::signalPath;
        });
        return services;
    }
    // Declared after board, so it is built when the board already runs and destroyed before it.
    cServiceSequence mServices;
};

}  // namespace orvista
