#include "remote/commands/command_tables.h"
#include "settings/areas/search/search_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

constexpr CommandRow searchRows[] = {
    {":SEARch:COUNt", none, later},
    {":SEARch:EDGE:SLOPe", control(searchWfmEdgeSlope)},
    {":SEARch:EDGE:SOURce", control(searchWfmEdgeSrc)},
    {":SEARch:EVENt", control(navigateSearchWfmEvents)},
    {":SEARch:GLITch:GREaterthan", control(searchWfmGlitchMinWidth)},
    {":SEARch:GLITch:LESSthan", control(searchWfmGlitchMaxWidth)},
    {":SEARch:GLITch:POLarity", control(searchWfmGlitchPolarity)},
    {":SEARch:GLITch:QUALifier", control(searchWfmGlitchMode)},
    {":SEARch:GLITch:RANGe", later},
    {":SEARch:GLITch:SOURce", control(searchWfmGlitchSrc)},
    {":SEARch:MODE", control(searchMode)},
    {":SEARch:RUNT:POLarity", control(searchWfmRuntPolarity)},
    {":SEARch:RUNT:QUALifier", control(searchWfmRuntQual)},
    {":SEARch:RUNT:SOURce", control(searchWfmRuntSrc)},
    {":SEARch:RUNT:TIME", control(searchWfmRuntQualTime)},
    {":SEARch:SERial:A429:LABel", later, control(searchA429Label)},
    {":SEARch:SERial:A429:MODE", control(searchA429Mode)},
    {":SEARch:SERial:A429:PATTern:DATA", later},
    {":SEARch:SERial:A429:PATTern:SDI", later},
    {":SEARch:SERial:A429:PATTern:SSM", later},
    {":SEARch:SERial:CAN:MODE", control(searchCanMode)},
    {":SEARch:SERial:CAN:PATTern:DATA", later},
    {":SEARch:SERial:CAN:PATTern:DATA:LENGth", control(searchCanDataLength)},
    {":SEARch:SERial:CAN:PATTern:ID", later},
    {":SEARch:SERial:CAN:PATTern:ID:MODE", control(searchCanAddrMode)},
    {":SEARch:SERial:FLEXray:CYCLe", later},
    {":SEARch:SERial:FLEXray:DATA", later},
    {":SEARch:SERial:FLEXray:DATA:LENGth", control(searchFrayDataLength)},
    {":SEARch:SERial:FLEXray:FRAMe", later},
    {":SEARch:SERial:FLEXray:MODE", control(searchFrayMode)},
    {":SEARch:SERial:I2S:AUDio", control(searchI2sAudioChan)},
    {":SEARch:SERial:I2S:MODE", control(searchI2sMode)},
    {":SEARch:SERial:I2S:PATTern:DATA", later},
    {":SEARch:SERial:I2S:PATTern:FORMat", later},
    {":SEARch:SERial:I2S:RANGe", later},
    {":SEARch:SERial:IIC:MODE", control(searchI2cMode)},
    {":SEARch:SERial:IIC:PATTern:ADDRess", later, control(searchI2cAddr)},
    {":SEARch:SERial:IIC:PATTern:DATa2", later, control(searchI2cData2)},
    {":SEARch:SERial:IIC:PATTern:DATA", later, control(searchI2cData)},
    {":SEARch:SERial:IIC:QUALifier", control(searchI2cDataQual)},
    {":SEARch:SERial:LIN:ID", later, control(searchLinFrameId)},
    {":SEARch:SERial:LIN:MODE", control(searchLinMode)},
    {":SEARch:SERial:LIN:PATTern:DATA", later},
    {":SEARch:SERial:LIN:PATTern:DATA:LENGth", control(searchLinDataLength)},
    {":SEARch:SERial:LIN:PATTern:FORMat", later},
    {":SEARch:SERial:M1553:MODE", control(searchM1553Mode)},
    {":SEARch:SERial:M1553:PATTern:DATA", later},
    {":SEARch:SERial:M1553:RTA", later, control(searchM1553Rta)},
    {":SEARch:SERial:SPI:MODE", control(searchSpiMode)},
    {":SEARch:SERial:SPI:PATTern:DATA", later},
    {":SEARch:SERial:SPI:PATTern:WIDTh", control(searchSpiWordCnt)},
    {":SEARch:SERial:UART:DATA", later, control(searchUartData)},
    {":SEARch:SERial:UART:MODE", control(searchUartMode)},
    {":SEARch:SERial:UART:QUALifier", control(searchUartDataQual)},
    {":SEARch:STATe", control(searchState)},
    {":SEARch:TRANsition:QUALifier", control(searchWfmEdgeTransQual)},
    {":SEARch:TRANsition:SLOPe", control(searchWfmEdgeTransSlope)},
    {":SEARch:TRANsition:SOURce", control(searchWfmEdgeTransSrc)},
    {":SEARch:TRANsition:TIME", control(searchWfmEdgeTransQualTime)},
};

}  // namespace

constinit const cCommandTree::Table searchCommands = searchRows;

}  // namespace orvista
