#define DOCTEST_CONFIG_IMPLEMENT
#include <doctest/doctest.h>

int main(int argc, char** argv) {
    doctest::Context context;
    context.setOption("order-by", "name");  // the same one wherever the files lie
    context.applyCommandLine(argc, argv);
    return context.run();
}
