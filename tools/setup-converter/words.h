#pragma once

// What the values of the old enumerations are called today.

#include "old_controls.h"

namespace orvista::converter {

inline constexpr tWords screenSaverSelect{"off logo plexara userText"};
inline constexpr tWords offOn{"off on"};
inline constexpr tWords delayedMainView{"zoomWin zoomInt"};
inline constexpr tWords autoscaleMode{"off full custom"};
inline constexpr tWords autoscaleChan{"displayed all"};
inline constexpr tWords digActivityLoc{"docked undocked"};
inline constexpr tWords expandMode{"ground center"};
inline constexpr tWords autoscaleAcq{"preserve normal"};
inline constexpr tWords lanLedDisplayMode{"lan trig"};
inline constexpr tWords remoteLang{"Orvista TDS3K"};
inline constexpr tWords quickActions{"off print recall save freezeDisplay"};
inline constexpr tWords muxKnobMode{"ser dig math ref off"};
inline constexpr tWords measWindow{"main zoom auto"};
inline constexpr tWords timeMode{"normal normal normal roll xy"};
inline constexpr tWords timeRef{"left center right"};
inline constexpr tWords runMode{"stop run single digitize acqDone mulSingle softStop singleDig"};
inline constexpr tWords trigSweepMode{"normal auto auto"};
inline constexpr tWords coupling{"gnd dc ac acLf1 tv acLf3 vc off"};
inline constexpr tWords sources{
    "ch1 ch2 ch3 ch4 ext aux line ser1 d0 d1 d2 d3 d4 d5 d6 d7 d8 d9 d10 d11 d12 d13 d14 d15 f1 f2 f3 f4 b1 b2 ch1 "
    "ch1 ch1"};
inline constexpr tWords slopes{"negative positive alternating either"};
inline constexpr tWords glitchPolarity{"negative positive alternating either"};
inline constexpr tWords glitchMode{"lt gt inRng"};
inline constexpr tWords tvMode{"field1 field2 allFields vertical allLines lineField1 lineField2 lineAlt lineVrt line"};
inline constexpr tWords tvPolarity{"negative positive alternating either"};
inline constexpr tWords tvStd{
    "ntsc pal secam generic pal-m 480p60 720p60 1080p24 1080p25 1080i50 1080i60 1080p50 1080p60"};
inline constexpr tWords patnQual{"lt gt inRng timeout outRng"};
inline constexpr tWords seqFind{"p1Enter p1Exit e1 p1e1"};
inline constexpr tWords seqTrigger{"p2Enter p2Exit e2 p2e2 nthE2 nthE2NoRefind"};
inline constexpr tWords seqReset{"none p1Enter p1Exit e1 p1e1 p2Enter p2Exit e2 timeout"};
inline constexpr tWords i2cTrig{
    "start stop read7 notRead7 write7 notWrite7 noAck restart read10 notRead10 write10 notWrite10 eeprom addrNoAck "
    "read7-2 write7-2"};
inline constexpr tWords units{
    "unknown volt second secPerDiv minute meter inch ohm db hz amp watt celcius percent ratio const sample point "
    "div dbm hour wfm hits bit fields gain feet inductance capacitance degree none dbv"};
inline constexpr tWords spiFrame{"notCs cs latch timeout"};
inline constexpr tWords bitRates{
    "b10k b20k b33_3k b50k b83_3k b100k b125k b250k b500k b800k b1M b1_5M b12M b2400 b9600 b19_2k b62_5k b2_5M b5M "
    "b10M b10_4k b115_2k b625k user"};
inline constexpr tWords canSignals{"canHigh canLow rx tx canDiffLh lin canDiffHl"};
inline constexpr tWords canTrig{"rtr data id payload sof error allErrors ackError overload"};
inline constexpr tWords usbTrig{"sop eop rc suspend exitSus resume"};
inline constexpr tWords compare{"lt gt equal notEqual"};
inline constexpr tWords canAddrMode{"std ext"};
inline constexpr tWords samplePoints{"per60 per62_5 per68 per70 per75 per80 per87_5"};
inline constexpr tWords linTrig{"sync id idData error"};
inline constexpr tWords probeHeads{
    "none 10-1SeBrwsr 10-1DiffBrwsr 10-1SeBrwsr6db 10-1DfBrwsr6db 10-1SeBrwsr12db 10-1DfBrwsr12db 10-1SeBrwsr20db "
    "10-1DfBrwsr20db"};
inline constexpr tWords linStandard{"std1_3 std2_0"};
inline constexpr tWords linSyncBreak{"sb11 sb12 sb13"};
inline constexpr tWords frayTrig{"frame time error frameAndTime frameAndError timeAndError frameTimeError event"};
inline constexpr tWords frayError{
    "allErrs allCodeErrs codeErr tssErr headerCrcErr frameCrcErr frameEndErr allTimeErrs boundryErr netIdleErr "
    "symWindowErr slotOvrbkErr allContentErrs nullFrameErr syncStartErr frameIdErr cycleCntErr staticPayldLenErr"};
inline constexpr tWords frayChan{"a b"};
inline constexpr tWords frayFrameType{"all start null sync symbol normal notStartup notNull notSync"};
inline constexpr tWords uartParity{"even odd none"};
inline constexpr tWords uartBitRate{
    "b1200 b1800 b2000 b2400 b3600 b4800 b7200 b9600 b14_4k b15_2k b19_2k b28_8k b38_4k b56k b57_6k b62_5k b76_8k "
    "b115_2k b128k b230_4k b460_8k b921_6k b1_3824M b1_8432M b2_7648M user"};
inline constexpr tWords uartPolarity{"low high"};
inline constexpr tWords bitOrders{"msb lsb"};
inline constexpr tWords uartTrig{
    "rxStart rxStop rxData rx1Data rx0Data rxXData txStart txStop txData tx1Data tx0Data txXData parityErr anyErr"};
inline constexpr tWords bases{"hex bin ascii dec"};
inline constexpr tWords frayEvent{"wake tss tss bss fesDts"};
inline constexpr tWords i2sDataAlign{"i2s lj rj"};
inline constexpr tWords i2sWsPolarity{"left right"};
inline constexpr tWords audioChannels{"either right left"};
inline constexpr tWords i2sTrig{"equal notEqual lt gt inRng outRng incVal decVal error"};
inline constexpr tWords i2sQualifiers{"gt lt data armedGt armedLt trigGt trigLt"};
inline constexpr tWords m1553Trigger{"dataStart dataStop csStart csStop parityErr syncErr manchErr rta rta11"};
inline constexpr tWords impedances{"50 1M 75 other"};
inline constexpr tWords probeModes{"single diff"};
inline constexpr tWords digitalPod0LogicFamily{"ttl cmos ecl user"};
inline constexpr tWords digitalTraceSize{"small medium large"};
inline constexpr tWords digitalBusSelect{"b1 b2"};
inline constexpr tWords functionOps{"add subtract multiply differentiate integrate fft squareRoot", "none"};
inline constexpr tWords fftWindows{"rect flatTop hanning b-h"};
inline constexpr tWords measMode{"off cursor quickMeas"};
inline constexpr tWords measAlgorithms{
    "freq period posWidth negWidth duty voltsAtTime extinct timeAtEdge counter max top base min amplitude pkpk "
    "complete avg rmsDc rmsAc stdDev riseTime fallTime overshoot preshoot timeOfVal effBits xAtMaxY xAtMinY delay "
    "phase ratio callback none",
    "none"};
inline constexpr tWords immedMeasStatus{
    "ok lt gt ltScreen gtScreen incomplete lowSignal noEdges clipped badThresh noSignal aborted error undefined"};
inline constexpr tWords measDefThresholdType{"percent absolute"};
inline constexpr tWords markerMode{"off manual trackWfm patBin patHex meas"};
inline constexpr tWords markerSelect{"x1 x1 x2 x1x2 y1 y2 y1y2"};
inline constexpr tWords searchMode{"off serial"};
inline constexpr tWords canSelections{"addrHex dataHex addrBin dataBin"};
inline constexpr tWords searchFrayMode{"frameId cycleNumber sata headerCrc frameCrc allErr"};
inline constexpr tWords navigateMode{"time search segments"};
inline constexpr tWords navigatePlayMode{"manual auto"};
inline constexpr tWords acqModes{"normal peak avg highRes"};
inline constexpr tWords refSignalModes{"off output input"};
inline constexpr tWords i2cDecodeAddrMode{"addr7Bit addr8Bit"};
inline constexpr tWords gratType{"grid frame"};
inline constexpr tWords persistMode{"off infinite variable"};
inline constexpr tWords listerTimeFormat{"trigger previous"};
inline constexpr tWords ipSelect{"ip subnetMask gatewayIp dns1Ip dns2Ip dns3Ip timeServerIp"};
inline constexpr tWords ioPorts{"gpib lan usb string"};
inline constexpr tWords domainAttrSelect{"hostName domainName"};
inline constexpr tWords lanStatus{
    "down config disconnected configError ipAddrConflict leaseRenewFail leaseNewSettings configured hostNameValid"};
inline constexpr tWords diagModeSelect{"cal selfTest msgTest"};
inline constexpr tWords diagTestSelect{
    "all t1 t2 t3 t4 t5 t6 t7 t8 t9 t10 t11 t12 t13 t14 t15 t16 t17 t18 t19 t20 t21 t22 t23 t24 t25"};
inline constexpr tWords maskTestRunUntil{"forever minTests minTime minSigma"};
inline constexpr tWords maskTestAutoUnits{"div absolute"};
inline constexpr tWords selectRecallType{"setup setup setup mask"};
inline constexpr tWords printDriver{
    "tif gif bmp8 bmp24 png csv lister txt prn asciiXy kiv bin usbPrt0 usbPrt0 usbPrt0 usbPrt1"};
inline constexpr tWords palettes{"color gray grayInv dynamic"};
inline constexpr tWords month{"jan feb mar apr may jun jul aug sep oct nov dec"};
inline constexpr tWords printDriverType{
    "AP2xxx AP21xx AP2560 DJ350 DJ6xx DJ630 DJ6xx_2 DJ6xxPhoto DJ8x5 DJ8xx DJ9xxVIP OJProKx50 DJ9xx GenericVIP "
    "DJ55xx PS100 PS470 ColorLaser MonoLaser LJFastRaster PS DJ3320 DJ3600 DJ4100 DJD2600 LJZJSMONO LJM1005 LJP1XXX "
    "QUICKCONNECT LJZJSCOLOR"};
inline constexpr tWords saveFormat{"setup mask tif gif bmp8 bmp24 png csv lister txt prn asciiXy kiv bin"};
inline constexpr tWords areas{"screen grat"};
inline constexpr tWords kivFormat{"default can i2c lin rs232 spi2 spi3 spi4"};
inline constexpr tWords saveSegmentMode{"current all"};
inline constexpr tWords selectLang{
    "none english german french spanish italian chineseSimp japanese korean chineseTrad portuguese russian"};
inline constexpr tWords selectMsgTest{"auto manual print"};
inline constexpr tWords simplePatnBit{"0 1 x r f"};
inline constexpr tWords seqTerm{"p1 p2 e1 e2 time count"};
inline constexpr tWords seqState{"find trigger reset"};
inline constexpr tWords markerAdjust{"x y"};
inline constexpr tWords bitValues{"0 1 x"};
inline constexpr tWords canBitsViewMode{"bin hex"};
inline constexpr tWords hexDigits{"0 1 2 3 4 5 6 7 8 9 a b c d e f x wild none none none"};
inline constexpr tWords printOptionCtrlSelect{"setupInfo formFeed invGrat landscape"};
inline constexpr tWords ipConfigCtrlSelect{"dhcpState autoIp manual dynDns netBios"};
inline constexpr tWords funcSel{"f2 f1"};
inline constexpr tWords maskTestOnErrorCtrlSelect{"stop save print meas"};
inline constexpr tWords linSelToDef{"hex bin"};
inline constexpr tWords analyzeFeature{"mask precision"};
inline constexpr tWords trigModes{
    "off edge pulse pattern tv sequence i2c off pattern xy spi can usb lin nthEdge fray uart i2s mil1553"};

}  // namespace orvista::converter
