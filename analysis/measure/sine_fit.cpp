#include "analysis/measure/sine_fit.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

namespace orvista {
namespace {

using tTurn = std::complex<double>;  // e^(i angle): cosine and sine

// Sums over the samples n: of the samples, and of them multiplied by the turn of n, by n, and by both.
struct tSums {
    double samples = 0, squares = 0;
    tTurn turned, turnedByPlace;
};

// In blocks of a fixed length, which need only one turn each: within a block the same turns follow.
tSums SumSamples(std::span<const std::int16_t> codes, double angle) {
    constexpr std::size_t block = 256;
    std::array<double, block> re{}, im{}, placeRe{}, placeIm{}, plain{}, squares{};
    const auto add = [&](const std::int16_t* from, double first) {
        const tTurn turn = std::polar(1.0, angle * first);
        const double a = turn.real(), b = turn.imag(), c = a * first, d = b * first;
        for (std::size_t i = 0; i < block; ++i) {
            const double code = from[i];
            re[i] += code * a;
            im[i] += code * b;
            placeRe[i] += code * c;
            placeIm[i] += code * d;
            plain[i] += code;
            squares[i] += code * code;
        }
    };
    std::size_t first = 0;
    for (; first + block <= codes.size(); first += block) add(&codes[first], static_cast<double>(first));
    std::array<std::int16_t, block> rest{};
    std::ranges::copy(codes.subspan(first), rest.begin());
    add(rest.data(), static_cast<double>(first));

    tSums sums;
    for (std::size_t i = 0; i < block; ++i) {
        const auto place = static_cast<double>(i);
        const tTurn turn = std::polar(1.0, angle * place), here{re[i], im[i]};
        sums.turned += here * turn;
        sums.turnedByPlace += (tTurn{placeRe[i], placeIm[i]} + here * place) * turn;
        sums.samples += plain[i];
        sums.squares += squares[i];
    }
    return sums;
}

// Of turns alone, for n from 0 to count - 1.
tTurn SumTurns(double angle, double count) {
    return (1.0 - std::polar(1.0, angle * count)) / (1.0 - std::polar(1.0, angle));
}
tTurn SumTurnsByPlace(double angle, double count) {
    const tTurn turn = std::polar(1.0, angle), last = std::polar(1.0, angle * count);
    return (turn * (1.0 - last) / (1.0 - turn) - count * last) / (1.0 - turn);
}

}  // namespace

tSineResidual FitSine(std::span<const std::int16_t> codes, double interval, double frequency) {
    const auto count = static_cast<double>(codes.size());
    const double angle = 2 * std::numbers::pi * frequency * interval;
    if (codes.size() < 4 || !(angle > 0 && angle < std::numbers::pi)) return {};
    const tSums sums = SumSamples(codes, angle);
    const tTurn once = SumTurns(angle, count), twice = SumTurns(2 * angle, count);
    const tTurn placeOnce = SumTurnsByPlace(angle, count), placeTwice = SumTurnsByPlace(2 * angle, count);

    // code = a cos + b sin + c. The normal equations, without c: everything counts from its mean.
    const double mean = sums.samples / count;
    const tTurn product = sums.turned - mean * once;  // of the codes with cosine and sine
    const double cosines = (count + twice.real()) / 2 - once.real() * once.real() / count;
    const double sines = (count - twice.real()) / 2 - once.imag() * once.imag() / count;
    const double both = twice.imag() / 2 - once.real() * once.imag() / count;
    const double determinant = cosines * sines - both * both;
    if (!(determinant > 1e-9 * count * count)) return {};  // less than a part of a cycle
    const double a = (product.real() * sines - product.imag() * both) / determinant;
    const double b = (product.imag() * cosines - product.real() * both) / determinant;
    const double c = mean - (a * once.real() + b * once.imag()) / count;

    const double variance = sums.squares / count - mean * mean;
    const double residual = variance - (a * product.real() + b * product.imag()) / count;
    // What is left of each sample, multiplied by its place and by cosine or sine.
    const double places = count * (count - 1) / 2, mixed = placeTwice.imag() / 2;
    const double leftCosine =
        sums.turnedByPlace.real() - a * (places + placeTwice.real()) / 2 - b * mixed - c * placeOnce.real();
    const double leftSine =
        sums.turnedByPlace.imag() - a * mixed - b * (places - placeTwice.real()) / 2 - c * placeOnce.imag();
    return {std::max(residual, 0.0), 4 * std::numbers::pi * interval / count * (a * leftSine - b * leftCosine)};
}

}  // namespace orvista
