#include "remote/commands/blocks.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "remote/engine/message_lexer.h"
#include "remote/engine/remote_transport.h"
#include "runtime/file_system.h"

namespace orvista {

namespace {

// Whoever takes the last memory brings others down, who can't do without. Volatile, or the compiler would save the try.
bool LeavesMemory(std::size_t size) {
    constexpr std::size_t forOthers = 16u << 20;
    void* volatile const all = std::malloc(size + forOthers);
    const bool isThere = all;
    std::free(all);
    return isThere;
}

}  // namespace

Happening KeepBlock(cBlockInput& input, tScpiParam& parameter) {
    constexpr std::size_t longest = 64u << 20, piece = 65536;
    // A block and its command come on the same thread; blocks of other clients may come at the same time.
    thread_local std::string kept;
    kept.clear();
    if (input.Announced() > longest) return Happening::tooMuchData;
    for (std::size_t count = piece; count == piece;) {
        const std::size_t size = kept.size();
        if (size >= longest) return Happening::tooMuchData;
        if (size + piece > kept.capacity()) {
            const std::size_t room = std::max<std::size_t>({input.Announced() + piece, 2 * size, piece});
            if (!LeavesMemory(room)) return kept = {}, Happening::outOfMemory;
            kept.reserve(room);
        }
        kept.resize(size + piece);
        count = input.Read(kept.data() + size, piece);
        kept.resize(size + count);
    }
    if (kept.empty()) return Happening::noData;
    parameter.text = kept;
    return Happening::success;
}

std::string BlockHead(std::size_t size) {
    constexpr std::size_t eightDigits = 99'999'999;
    char head[24];
    std::snprintf(head, sizeof head, size > eightDigits ? "#9%09zu" : "#8%08zu", size);
    return head;
}

Happening AnswerBlock(RemoteCall& call, std::string data, const char* command) {
    return data.empty() ? Happening::noData : AnswerList(call, std::move(data), command);
}

Happening AnswerList(RemoteCall& call, std::string data, const char* command) {
    const std::string head = command + BlockHead(data.size());
    call.AnswerBy([data = std::move(data), head](RemoteStream& out) {
        return out.Write(head) && out.Write(data) ? Happening::success : Happening::queryError;
    });
    return Happening::success;
}

Happening AnswerFile(RemoteCall& call, std::string_view path) {
    return AnswerBlock(call, ReadWholeFile(path).value_or(""));
}

}  // namespace orvista
