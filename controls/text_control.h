#pragma once

#include <memory>

#include "controls/control.h"

namespace orvista::ctrl {

class cStringCtrl : public cCtrl {
public:
    struct Definition {
        Group group = Group::none;
        int index = 0;
        int indexStep = 0;  // see Family
        const char* name = "";
        const char* label = "";
        Each<const char*> initial = "";
        const char* characters = nullptr;  // the allowed ones; a letter may come in the other case. None given: any
        int length = 0;                    // at most so many characters; 0 = any number
        bool bytes = false;                // traces show numbers: bit patterns, not words
        cCtrl* muxedBy = nullptr;
        int muxCount = 0;
        unsigned attributes = 0;
        std::initializer_list<Parent> dependsOn{};
        tRoutine initialise = nullptr, recall = nullptr, adjustLimits = nullptr;
        tCheck check = nullptr;
        tRoutine onChange = nullptr;
    };

    explicit cStringCtrl(const Definition& definition, int unit = -1);

    std::string Get(int mux = currentMux) const;
    operator std::string() const { return Get(); }
    bool Set(const std::string& value, int mux = currentMux, const char* by = __builtin_FUNCTION());
    bool Set(const std::string& value, eSetFlag flag, int mux = currentMux, const char* by = __builtin_FUNCTION()) {
        Expect(flag, mux);
        return Set(value, mux, by);
    }
    int Length() const { return mLength; }
    const char* Characters() const { return mCharacters; }
    char Fitting(char wanted) const;  // in the case that is allowed; 0: not at all

    // Shown in place of the value as long as it isn't empty: a channel that feeds the I2C clock is labelled "SCL".
    void SetSubstitute(const std::string& text, int mux = currentMux);
    std::string Shown(int mux = currentMux) const;

    // For its routines: what was asked for, and the value before the change that is being made.
    const std::string& Requested(int mux = currentMux) const { return mValues[Entry(mux)].requested; }
    void Request(const std::string& value, int mux = currentMux) { mValues[Entry(mux)].requested = value; }
    const std::string& Previous(int mux = currentMux) const { return mValues[Entry(mux)].previous; }
    const std::string& Initial(int mux = currentMux) const { return mValues[Entry(mux)].initial; }
    void SetInitial(const std::string& value, int mux = currentMux) { mValues[Entry(mux)].initial = value; }
    // For initialise routines: the value to start with, unless a setup brings another one.
    void Preset(const std::string& value, int mux = currentMux) {
        Request(value, mux);
        Put(value, mux);
    }
    void Put(const std::string& value, int mux = currentMux);

    // Drops characters that aren't allowed and what is too long.
    eCheck StandardCheck() override;
    std::string FormatValue(unsigned form = readoutText, int digits = -1, int mux = currentMux) const override;
    std::string SavedValue(int mux) const override { return Get(mux); }
    bool RecallValue(const std::string& text, eValueType type, int mux) override;

protected:
    void RequestDefault(int entry) override { mValues[entry].requested = mValues[entry].initial; }
    void RequestCurrent(int entry) override { mValues[entry].requested = mValues[entry].current; }
    void KeepPrevious(int entry) override { mValues[entry].previous = mValues[entry].current; }
    bool HasChanged(int entry) const override { return mValues[entry].previous != mValues[entry].current; }
    std::string RequestText(int entry) const override;

private:
    struct tValue {
        std::string current, requested, initial, previous, substitute;
    };
    const char* mCharacters;
    int mLength;
    bool mBytes;
    std::unique_ptr<tValue[]> mValues;
};

}  // namespace orvista::ctrl
