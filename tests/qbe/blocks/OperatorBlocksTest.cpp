/*
 * Evaluates operator blocks without running a program, by comparing the text of their results, and
 * checks random numbers and edges separately. Edges depend on earlier values, so that test runs a
 * program over several frames and changes a flag between them.
 */
#include "CoreBlockRun.h"

using namespace Programming;

namespace {

TEST(OperatorBlocks, Compute) {
    // Modulo takes the sign of its first input. Equality allows a difference that grows with the
    // numbers: 1000000 equals 1000000.5, but 1 does not equal 1.00001. Clamp takes its bounds in
    // either order and rounds them, so 1 between 2.4 and 6.6 becomes 2. Angles are in degrees both
    // ways: function 20 turns 30 into 0.5, and function 25 turns 1 into 45.
    struct {
        const char *expression, *value;
    } cases[]{
        {"PlusOperator(1, 2)", "3"},
        {"MinusOperator(1, 2)", "-1"},
        {"MultiplyOperator(3, 0.5)", "1.5"},
        {"DivisionOperator(1, 2)", "0.5"},
        // A division by zero returns infinity, and 0 / 0 has no result. Other blocks read these as the largest number
        // and as 0.
        {"PlusOperator(DivisionOperator(1, 0), 0)", "3.4028235E+38"},
        {"PlusOperator(DivisionOperator(0, 0), 1)", "1"},
        {"Modulo(-7, 3)", "-1"},
        {"Modulo(7, -3)", "1"},
        {"Modulo(5.5, 2)", "1.5"},
        {"Exponent(2, 10)", "1024"},
        {"Min(1, 2)", "1"},
        {"Max(1, 2)", "2"},
        {"EqualOperator(PlusOperator(0.1, 0.2), 0.3)", "true"},
        {"EqualOperator(1000000, 1000000.5)", "true"},
        {"EqualOperator(1, 1.00001)", "false"},
        {"EqualOperator(0, 0)", "true"},
        {"NotEqualOperator(1, 2)", "true"},
        {"GreaterThanOperator(2, 1)", "true"},
        {"LessThanOperator(2, 1)", "false"},
        {"AndOperator(true, true)", "true"},
        {"AndOperator(true, false)", "false"},
        {"OrOperator(false, true)", "true"},
        {"OrOperator(false, false)", "false"},
        {"Negate(true)", "false"},
        // The input that is not chosen is not evaluated.
        {"IfNumber(true, 1, Failing)", "1"},
        {"IfNumber(false, Failing, 2)", "2"},
        {"IfBool(false, Failing, true)", "true"},
        {"Clamp(7.5, 10, 2)", "7.5"},
        {"Clamp(7.5, 5, 2)", "5"},
        {"Clamp(1, 2.4, 6.6)", "2"},
        {"UnaryMathOperator(0, -2.5)", "-3"},
        {"UnaryMathOperator(1, -2.5)", "-3"},
        {"UnaryMathOperator(2, -2.5)", "-2"},
        {"UnaryMathOperator(3, -2.5)", "2.5"},
        {"UnaryMathOperator(10, 9)", "3"},
        {"UnaryMathOperator(11, 9)", "81"},
        {"UnaryMathOperator(12, 0)", "1"},
        {"UnaryMathOperator(13, 1000)", "3"},
        {"UnaryMathOperator(14, 1)", "0"},
        {"UnaryMathOperator(20, 30)", "0.5"},
        {"AdvancedMath(21, 180)", "-1"},
        {"AdvancedMath(22, 45)", "1"},
        {"AdvancedMath(23, 1)", "90"},
        {"AdvancedMath(24, 1)", "0"},
        {"AdvancedMath(25, 1)", "45"},
        {"AdvancedMath(26, Atan2(1, 0))", "90"},
        {"AdvancedMath(5, 1)", "0"},
    };
    CoreBlockRun run;
    for (auto& [expression, value] : cases) {
        SCOPED_TRACE(expression);
        EXPECT_EQ(run.Evaluate(expression), value);
    }
}

TEST(OperatorBlocks, DrawWholeNumbersBetweenBothBounds) {
    CoreBlockRun run;
    // Bounds may be swapped and are rounded away from zero at one half: 2.5 becomes 3, and -0.5
    // and 0.5 become -1 and 1.
    for (auto& [expression, wanted] : std::map<std::string, std::set<std::string>>{
             {"RandomOperator(3, 1)", {"1", "2", "3"}},
             {"RandomOperator(2.5, 2.5)", {"3"}},
             {"RandomOperator(-0.5, 0.5)", {"-1", "0", "1"}},
         }) {
        std::set<std::string> drawn;
        for (int i = 0; i < 200; ++i)
            drawn.insert(run.Evaluate(expression));
        // Equal sets mean that no other number was drawn and that none is missing. With three even
        // chances, 200 draws practically never miss one.
        EXPECT_EQ(drawn, wanted) << expression;
    }
    // Bounds far beyond the range of an int must still give varying numbers.
    EXPECT_NE(run.Evaluate("RandomOperator(-1e30, 1e30)"), run.Evaluate("RandomOperator(-1e30, 1e30)"));
}

TEST(OperatorBlocks, TellWhenTheirOperandComesTrue) {
    CoreBlockRun run;
    run.Write("StartOnTrue(true) Say(Edge(Flag(1))) Say(EdgeOperator(Negate(Flag(1))))");
    run.Manager.GlobalStart();
    std::string said;
    // The first true is no edge, because no false came before it. In the third frame the flag
    // falls, so only the negated operand comes true, and in the fourth only the flag itself does.
    for (bool value : {true, true, false, true}) {
        run.Flags = value ? std::set{1} : std::set<int>();
        said += run.Frames(1) + "; ";
    }
    EXPECT_EQ(said, "false false; false false; false true; true false; ");
}

} // namespace
