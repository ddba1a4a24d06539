// The words for boxes that draw: pictures, the mouse, keys, and the view in which the boxes stand.
//
// The host becomes idle after every single event, as it would between two movements of a hand.

#include <algorithm>
#include <cctype>

#include "host/src/screen.h"
#include "words.h"

namespace {

/** The row of a table that has that name, or NULL. */
template <typename Row, size_t count>
const Row* rowNamed(const Row (&table)[count], const std::string& name)
{
    // `name` is a std::string, so this compares the characters and not the pointers.
    const auto row = std::ranges::find_if(table, [&](const Row& r) { return name == r.name; });
    return row == std::end(table) ? nullptr : row;
}

/** The box with this name that draws. NULL, with an error in the output, when there is none. */
t_object* drawingBox(const Atoms& atoms)
{
    t_object* named = boxNamed(textAt(atoms, 0));
    t_object* box = host::drawingBoxOf(named);
    if (named && !box) object_error(named, "doesn't draw");
    return box;
}

/** Paints the box, and again if it asks for that while it is painted. */
void paintToTheEnd(t_object* box)
{
    // Painting can itself ask for a redraw; settling lets that one run before anyone looks at the
    // picture.
    host::paint(box);
    host::settle();
}

/** The box, which is painted first if it never was: a user only touches a box that is on the screen. */
t_object* shownBox(const Atoms& atoms)
{
    t_object* box = drawingBox(atoms);
    if (box && !host::isOnScreen(box)) paintToTheEnd(box);
    return box;
}

// Needs the atoms at `index` and `index + 1`, and throws before reading them when one is missing
// or a symbol. Integers are accepted and converted.
t_pt pointAt(const Atoms& atoms, size_t index)
{
    if (atoms.size() < index + 2 || atoms[index].a_type == A_SYM || atoms[index + 1].a_type == A_SYM)
        throw Malformed("two numbers are missing");
    return {atom_getfloat(&atoms[index]), atom_getfloat(&atoms[index + 1])};
}

// Reads every atom from `first` to the end; with none left the result is 0, and a repeated word
// changes nothing. "right" is accepted here for all callers, so those without a mouse button clear
// its bit themselves.
long modifiersFrom(const Atoms& atoms, size_t first)
{
    constexpr struct Modifier
    {
        const char* name;
        long bit;
    } modifiers[] = {
        {"shift", eShiftKey}, {"command", eCommandKey}, {"alt", eAltKey}, {"right", eRightButton}};
    long bits = 0;
    for (size_t i = first; i < atoms.size(); i++) {
        const Modifier* modifier = rowNamed(modifiers, textAt(atoms, i));
        if (!modifier) throw Malformed("\"" + textAt(atoms, i) + "\" is none of shift, command, alt, right");
        bits |= modifier->bit;
    }
    return bits;
}

void showIntegers(Session& session, const Atoms& atoms, const char* what, std::span<const int> values)
{
    Atoms shown(values.size());
    for (size_t i = 0; i < values.size(); i++) atom_setlong(&shown[i], values[i]);
    showValue(session, textAt(atoms, 0), what, long(shown.size()), shown.data());
}

void paint(Session&, const Atoms& atoms, const std::string&)
{
    t_object* box = drawingBox(atoms);
    if (!box) return;
    paintToTheEnd(box);
    if (atoms.size() > 1 && !host::writePicture(box, textAt(atoms, 1)))
        error("can't write %s", textAt(atoms, 1).c_str());
}

// The point is read before the box is looked up, so a malformed line throws even when there is no
// such box. The box is painted anew each time, so the colour shows its present state.
void pixel(Session& session, const Atoms& atoms, const std::string&)
{
    const t_pt point = pointAt(atoms, 1);
    t_object* box = drawingBox(atoms);
    if (!box) return;
    paintToTheEnd(box);
    if (const auto colour = host::colourAt(box, point))
        showIntegers(session, atoms, "pixel", *colour);
    else
        error("%g %g is outside %s", point.x, point.y, textAt(atoms, 0).c_str());
}

// Asking for the cursor doesn't paint the box, unlike the words that touch it.
void cursor(Session& session, const Atoms& atoms, const std::string&)
{
    if (t_object* box = drawingBox(atoms))
        showIntegers(session, atoms, "cursor", std::array{int(host::cursorOf(box))});
}

// The atoms are name, "wheel", x, y, the two turns and then modifiers, hence the indices 2, 4 and
// 6. The table only ensures four atoms; pointAt catches missing turns.
void wheel(const Atoms& atoms)
{
    const t_pt point = pointAt(atoms, 2), turn = pointAt(atoms, 4);
    const long modifiers = modifiersFrom(atoms, 6) & ~eRightButton;
    host::sendWheel(shownBox(atoms), point, modifiers, turn.x, turn.y);
}

void mouse(Session&, const Atoms& atoms, const std::string&)
{
    // `methods` are sent in the order given here, so a click is a press followed by a release.
    // `holdsButton` decides whether a button bit goes along.
    static const struct Gesture
    {
        const char* name;
        bool holdsButton;
        std::vector<const char*> methods;
    } gestures[] = {
        {"down", true, {"mousedown"}},    {"drag", true, {"mousedrag"}},
        {"up", true, {"mouseup"}},        {"click", true, {"mousedown", "mouseup"}},
        {"move", false, {"mousemove"}},   {"enter", false, {"mouseenter"}},
        {"leave", false, {"mouseleave"}}, {"doubleclick", false, {"mousedoubleclick"}},
    };
    if (textAt(atoms, 1) == "wheel") return wheel(atoms);
    const Gesture* gesture = rowNamed(gestures, textAt(atoms, 1));
    if (!gesture) throw Malformed("the mouse can't \"" + textAt(atoms, 1) + "\"");
    const t_pt point = pointAt(atoms, 2);
    long modifiers = modifiersFrom(atoms, 4);
    // A gesture with a button carries exactly one of left and right: "click 5 5 shift" sends left
    // and shift, "click 5 5 right" only right. Without a button, "move 5 5 right" sends neither.
    if (!gesture->holdsButton)
        modifiers &= ~eRightButton;
    else if (!(modifiers & eRightButton))
        modifiers |= eLeftButton;

    // This comes after all parsing, so a malformed line neither paints the box nor sends it an
    // event.
    t_object* box = shownBox(atoms);
    for (const char* method : gesture->methods) {
        host::sendMouse(box, method, point, modifiers);
        // Settling inside the loop lets what "mousedown" has put off run before "mouseup" arrives.
        host::settle();
    }
}

// `code` names the key and `character` what it types, which is 0 for keys that type nothing, such
// as the arrows.
struct Key
{
    const char* name;
    long code, character;
};

constexpr Key namedKeys[] = {
    {"return", JKEY_RETURN, '\r'}, {"escape", JKEY_ESC, 27},      {"tab", JKEY_TAB, '\t'},
    {"space", JKEY_SPACEBAR, ' '}, {"delete", JKEY_DELETE, 127},  {"backspace", JKEY_BACKSPACE, '\b'},
    {"left", JKEY_LEFTARROW, 0},   {"right", JKEY_RIGHTARROW, 0}, {"up", JKEY_UPARROW, 0},
    {"down", JKEY_DOWNARROW, 0},   {"home", JKEY_HOME, 0},        {"end", JKEY_END, 0},
};

/** The characters of a text in UTF-8. */
std::vector<long> charactersOf(const std::string& text)
{
    std::vector<long> characters;
    int missing = 0; // bytes of the latest character
    for (const unsigned char byte : text) {
        // Each following byte adds its low six bits. At 0 the decrement leaves -1, which the other
        // branch replaces at once.
        if (missing-- > 0) {
            characters.back() = characters.back() << 6 | (byte & 0x3f);
        } else {
            // The first byte tells how many bytes follow, and the mask keeps its payload. For "é",
            // the bytes c3 a9, one byte is missing and c3 & 1f gives 3; then 3 << 6 | 29 gives e9.
            missing = (byte >= 0xc0) + (byte >= 0xe0) + (byte >= 0xf0);
            characters.push_back(missing ? byte & (0x3f >> missing) : byte);
        }
    }
    return characters;
}

// A letter's key code is its lower case, and shift and upper case imply each other: 'A' is sent as
// code 'a' with shift and character 'A', as is 'a' with shift given. Other characters, such as
// '!', get no shift added.
void sendCharacter(t_object* box, long character, long modifiers)
{
    // The limit of 128 comes first because std::isalpha is only defined for values of an unsigned
    // char and EOF.
    const bool isLetter = character < 128 && std::isalpha(int(character));
    const long code = isLetter ? std::tolower(int(character)) : character;
    if (code != character) modifiers |= eShiftKey;
    if (isLetter && modifiers & eShiftKey) character = std::toupper(int(character));
    host::sendKey(box, code == ' ' ? long(JKEY_SPACEBAR) : code, modifiers, character);
    host::settle();
}

// Tries an integer first, then a named key, then a single character. So 5 is the key code 5 and
// not the digit, and a negative code is sent with character 0.
void key(Session&, const Atoms& atoms, const std::string&)
{
    const long modifiers = modifiersFrom(atoms, 2) & ~eRightButton;
    const std::vector<long> characters = charactersOf(textAt(atoms, 1));
    const long code = long(atom_getlong(&atoms[1]));
    if (atoms[1].a_type == A_LONG)
        host::sendKey(shownBox(atoms), code, modifiers, std::max(code, 0L));
    else if (const Key* named = rowNamed(namedKeys, textAt(atoms, 1)))
        host::sendKey(shownBox(atoms), named->code, modifiers, named->character);
    else if (characters.size() == 1)
        sendCharacter(shownBox(atoms), characters[0], modifiers);
    else
        throw Malformed("there is no key \"" + textAt(atoms, 1) + "\"");
}

// The atoms are joined again with one space between them. Key names have no meaning here: "return"
// types six letters.
void type(Session&, const Atoms& atoms, const std::string&)
{
    std::string text = textAt(atoms, 1);
    for (size_t i = 2; i < atoms.size(); i++) text += " " + textAt(atoms, i);
    t_object* box = shownBox(atoms);
    for (const long character : charactersOf(text)) sendCharacter(box, character, 0);
}

void view(Session&, const Atoms& atoms, const std::string&)
{
    const std::string name = textAt(atoms, 0);
    // The first atom is the attribute and the rest its value, so "rect 0 0 400 300" passes four
    // atoms.
    if (object_attr_setvalueof(host::frontView(), gensym(name.c_str()), long(atoms.size()) - 1, &atoms[1]) !=
        MAX_ERR_NONE)
        error("the view's %s can't be set so", name.c_str());
}

void secondView(Session&, const Atoms& atoms, const std::string&)
{
    const std::string what = textAt(atoms, 0);
    if (what == "close") return host::closeSecondView();
    if (what != "front" && what != "back") throw Malformed("\"" + what + "\" is none of front, back, close");
    host::bringToFront(what == "front");
}

// The two numbers are the least and the most atoms of a word. The functions count on the least:
// `key` and `view` read atoms[1] without a test of their own.
constexpr Word words[] = {
    {"cursor", 1, 1, "name", &cursor},
    {"key", 2, many, "name key modifier …", &key},
    {"mouse", 4, many, "name event x y modifier …", &mouse},
    {"paint", 1, 2, "name, or name and file", &paint},
    {"pixel", 3, 3, "name x y", &pixel},
    {"secondview", 1, 1, "front, back or close", &secondView},
    {"type", 2, many, "name text", &type},
    {"view", 2, many, "attribute value …", &view},
};

}

std::span<const Word> screenWords()
{
    return words;
}
