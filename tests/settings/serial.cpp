/*
 * Checks how the serial bus settings limit one another, what a model offers, and what automatic
 * setup changes. Most cases set controls by name in one string, let the instrument resolve them,
 * and compare the outcome and the messages. Settings in a string take effect in their order, which
 * decides who gets a decoder that exists once. The last case also looks at what the settings pass
 * on as signal sources and decoder setup.
 */
#include "hardware/serial/decode_setup.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/ui/ui_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

TEST_CASE("The settings of a bus limit one another, and those of the buses behind it") {
    tInstrument instrument;
    // Messages are compared in full, so a row without any also demands that the adjustment is
    // silent. An address of 1000 fits the 10 bits of write10 but is cut to 127, the most that 7
    // bits hold, when the trigger becomes write7. In the same way 6 data bits turn 100 into 63,
    // this time with a message.
    const struct {
        const char *set, *then;
        std::vector<eMessage> messages = {};
    } cases[] = {
        // SPI and I2S are there once, whatever came first.
        {"serialDecodeMode[0]=spi serialDecodeMode[1]=spi", "serialDecodeMode[1]=i2c", {refused}},
        {"serialDecodeMode[1]=i2s serialDecodeMode[0]=i2s", "serialDecodeMode[0]=i2c", {refused}},
        {"serialDecodeMode[0]=spi serialDecodeMode[1]=i2s", "serialDecodeMode[1]=i2s"},
        {"serialDecodeMode[0]=spi serialDecodeMode[0]=can serialDecodeMode[1]=spi", "serialDecodeMode[1]=spi"},
        // Signals of one bus differ.
        {"i2cClkSrc[0]=ch2", "i2cDataSrc[0]=ch1"},
        {"spiMosiSrc[0]=d5 spiFrameSrc[0]=d5", "spiFrameSrc[0]=ch4", {refused}},
        // A bus of the FPGA takes its signals away from those behind it, as long as it is in use.
        {"serialDecodeMode[0]=lin serialDecodeState[0]=on serialDecodeMode[1]=uart",
         "uartRxSrc[1]=ch2 uartTxSrc[1]=ch3"},
        {"serialDecodeMode[0]=lin serialDecodeState[0]=on serialDecodeMode[1]=can", "canSrc[1]=ch1"},
        {"serialDecodeMode[0]=mil1553 trigMode=serial1 serialDecodeMode[1]=can", "canSrc[1]=ch2"},
        {"serialDecodeMode[0]=lin serialDecodeState[0]=on serialDecodeMode[1]=lin serialDecodeState[0]=off",
         "linSrc[1]=ch1"},
        // Fixed rates stand in the user's rate.
        {"canBitRate=b500k", "canUserBitRate=500000"},
        {"canBitRate=b5M canBitRate=user canUserBitRate=5000000", "canUserBitRate=4000000", {limited}},
        {"a429Speed=low", "a429BitRate=12500"},
        // Formats.
        {"canAddrMode=ext", "canAddrLength=29"},
        {"i2cTrig=write10 i2cAddr=1000 i2cTrig=write7", "i2cAddr=127"},
        {"i2cAddr=1000 i2cTrig=eeprom", "i2cAddr=127"},
        {"uartDataLength=9", "uartTrig=rxStart uartBase=hex"},
        {"uartDataLength=6 uartTrigBase=ascii uartData=100", "uartTrigBase=hex uartData=63", {refused, limited}},
        {"uartTrig=rxData uartDataLength=9", "uartTrig=rxStart"},
        {"frayCycleCntRep=5 frayCycleCntBase=9", "frayCycleCntRep=8 frayCycleCntBase=7", {limited}},
        {"i2sTxWordSize=16 i2sRxWordSize=12 i2sTrig=incVal", "i2sTrigWordSize=12 i2sBitsDefine=armedLt"},
        {"a429Format=labelData a429DataBitSel=22 a429SelToDef=ssm", "a429DataBitSel=22 a429SelToDef=data", {refused}},
        // Searches follow the bus that they look at.
        {"serialDecodeWordSize[0]=16 searchSpiWordCnt=10", "searchSpiWordCnt=5", {limited}},
        {"searchCanMode=overload", "searchCanSelToDef=-1"},
        // On and off.
        {"serialDecodeMasterState=on", "serialDecodeState[0]=on serialDecodeState[1]=off"},
        {"serialDecodeMasterState=on timeMode=roll", "serialDecodeMasterState=off"},
        {"serialBusSel=serial2", "serialBusMuxIndex=serial2"},
    };
    for (const auto& each : cases) {
        // Without the reset, a bus that still held SPI or I2S from an earlier row would refuse it
        // to the others.
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(each.set);
        instrument.Check(each.then);
        CHECK(instrument.messages == each.messages);
    }
}

TEST_CASE("What a model has too few inputs for isn't offered") {
    // Two analog channels alone don't give the first model SPI, but 16 digital ones added to them
    // do. The entry model offers SPI without digital channels, though it has a single bus.
    const struct {
        const char* model;
        bool spi;
        int buses;
    } cases[] = {
        {"model brask channels=2 digital=0", false, 2},
        {"model brask channels=2 digital=16", true, 2},
        {"model entry channels=2 digital=0", true, 1},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.model));
        // The instrument lives for one pass, so the next model starts after the previous one is
        // gone.
        tInstrument instrument(each.model);
        CHECK(ctrl::serialDecodeMode.Offered(0).IsMember(eSerialDecodeMode::spi) == each.spi);
        CHECK(ctrl::serialBusSel.Offered().Count() == each.buses);
    }
    tInstrument instrument("model entry channels=2 digital=0");
    instrument.Set("serialDecodeMode=spi spiClkSrc=ext spiMosiSrc=ch2 spiTrigger=miso");
    // MOSI and MISO end up on the same channel here, and the trigger falls back from MISO to MOSI.
    instrument.Check("spiMisoSrc=ch2 spiTrigger=mosi");
}

TEST_CASE("An I2S range is entered as numbers or as bits") {
    tInstrument instrument;
    instrument.Set("i2sRxWordSize=16 i2sTxWordSize=16 i2sRangeMinDecimal=-300");
    // In 16 bits of two's complement, -300 is 65536 - 300 = 65236, which gives these digits.
    CHECK(ctrl::i2sRangeMin.Get().substr(0, 16) == "1111111011010100");
    instrument.Check("i2sRangeMaxDecimal=10");
    instrument.Set("i2sRangeMax=0000000001000000");
    // The bits entered have just the one for 64 set, and the decimal control follows them.
    instrument.Check("i2sRangeMaxDecimal=64");

    // The reset in between makes sure that the range comes from the saved string, negative end
    // included, and not from what was still set.
    const std::string setup = ctrl::cCtrlEngineOperator::Get().SaveSetupToString();
    instrument.Reset();
    ctrl::cCtrlEngineOperator::Get().RecallSetupFromString(setup);
    instrument.Resolve();
    instrument.Check("i2sRangeMinDecimal=-300 i2sRangeMaxDecimal=64");
}

TEST_CASE("Automatic setup expects a 10:1 probe, and shows and triggers its bus") {
    tInstrument instrument;
    instrument.Set("a429Src[1]=ch3 a429AutoSet[1]");
    // Index 1 is the second bus and its source is channel 3. Channel 1 keeps its 1:1 probe, as
    // automatic setup touches the source of its own bus.
    instrument.Check("chan3ProbeAtten=10 chan3Scale=4 chan3TrigLevelHigh=3 chan3TrigLevelLow=-3 chan1ProbeAtten=1");
    instrument.Check(
        "trigMode=serial2 serialDecodeMode[1]=arinc429 serialDecodeState[1]=on serialDecodeMasterState=on");
    // The settings must also reach what is derived from them: the trigger's sources, the displayed
    // buses and the decoder's protocol.
    CHECK(SignalSources().trigger.Get() == cSourceSet{eChanId::ch3});
    CHECK(SignalSources().displayed.IsMember(eChanId::ser2));
    CHECK(DecodeSetup().buses[1].protocol == eSerialDecodeMode::a429);

    instrument.Set("m1553InputLow[0]=ch1 chan1Scale=0.3 m1553AutoSet[0]");
    instrument.Check("chan1Scale=3 chan1TrigLevelHigh=1 chan1TrigLevelLow=-1 trigMode=serial1");
}
