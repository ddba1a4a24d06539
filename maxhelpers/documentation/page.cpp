// Writing a reference page: a line for each tag and each text, indented by tabs.
//
// The closing tag of an element is written when its C++ object is destroyed, so the code is nested as the
// page is. The class's name, the stylesheet and the author are written without escaping. The class's
// description may contain any markup, other texts the few tags that xmlencode keeps.

#include "maxhelpers/documentation/page.h"

#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/files.h"
#include "maxhelpers/messages/text.h"

#include <max/console.h>

#include <algorithm>
#include <cctype>
#include <sstream>

namespace dovramax {

namespace {

/** The length of the markup tag with which a text begins; 0 when it begins with none. */
size_t markupLength(std::string_view text)
{
    // Only the tag itself is measured, and 0 makes xmlencode escape the "<". For "</m>" start is 2
    // and the answer 2 + 2 = 4; a plain "<br>" gives 0, while "<br />" gives 1 + 3 + 2 = 6.
    if (!text.starts_with('<')) return 0;
    const size_t start = text.starts_with("</") ? 2 : 1;
    const std::string_view tag = text.substr(start);
    for (const std::string_view kept : {"m>", "o>", "i>", "b>"})
        if (tag.starts_with(kept)) return start + kept.size();
    const size_t end = tag.starts_with("br") ? tag.find_first_not_of(' ', 2) : tag.npos;
    return end != tag.npos && tag.substr(end).starts_with("/>") ? start + end + 2 : 0;
}

std::string escaped(char c)
{
    switch (c) {
    case '"': return "&quot;";
    case '&': return "&amp;";
    case '\'': return "&apos;";
    case '<': return "&lt;";
    case '>': return "&gt;";
    default: return {c};
    }
}

using Attributes = std::initializer_list<std::pair<const char*, std::string>>;

// Writes the text as it is, so the caller must have escaped it.
void line(std::ostream& out, int depth, const std::string& text)
{
    out << std::string(size_t(depth), '\t') << text << '\n';
}

/** The length of the entity with which a text begins, such as "&lt;" or "&#233;"; 0 when it begins with none
    that XML knows by itself. */
size_t entityLength(std::string_view text)
{
    const size_t end = text.find(';');
    if (!text.starts_with('&') || end == text.npos) return 0;
    const std::string_view name = text.substr(1, end - 1);
    for (const std::string_view known : {"amp", "lt", "gt", "quot", "apos"})
        if (name == known) return end + 1;
    const bool isHex = name.starts_with("#x");
    // The minimum keeps the start within the name: for "&;" the name is empty, and substr(1) would
    // throw. With "#x" alone no digits are left, so that is no number either.
    const std::string_view digits = name.substr(std::min<size_t>(isHex ? 2 : 1, name.size()));
    const bool isNumber =
        name.starts_with('#') && !digits.empty() && std::ranges::all_of(digits, [&](char c) {
            // The cast matters where char is signed: these functions are undefined for the
            // negative values that bytes above 127 would give.
            return isHex ? std::isxdigit(uint8_t(c)) : std::isdigit(uint8_t(c));
        });
    // The length counts both the "&" and the ";". In "&#233;" the semicolon is at 5, so the answer
    // is 6.
    return isNumber ? end + 1 : 0;
}

/** A text that may contain any markup: escapes only the "&" that begin no entity. */
std::string withEntities(std::string_view text)
{
    std::string encoded;
    // An "&" that begins an entity is copied alone, and the rest of the entity follows as ordinary
    // characters. "a & b &lt; c" becomes "a &amp; b &lt; c".
    for (size_t i = 0; i < text.size(); i++)
        encoded += text[i] == '&' && !entityLength(text.substr(i)) ? escaped('&') : std::string(1, text[i]);
    return encoded;
}

/** The value of an attribute in a tag, where no markup is allowed. */
std::string quoted(std::string_view text)
{
    std::string encoded;
    for (const char c : text) encoded += escaped(c);
    return '"' + encoded + '"';
}

// The tag is left open, because the callers end it differently: ">" or "> " for an element with
// content, " />" for an empty one. Names and keys are not escaped, only the values.
std::string tagStart(const std::string& name, Attributes attributes)
{
    std::string text = "<" + name;
    for (const auto& [key, value] : attributes) text += std::string(" ") + key + "=" + quoted(value);
    return text;
}

// The lifetime of the object decides where the element ends. It must be named when several
// statements write inside it, since a temporary closes at the end of its own statement. The stream
// must outlive it.
class Element
{
public:
    // The attributes are written at once and not kept, since an initializer_list only refers to an
    // array that lives no longer than the caller's expression.
    Element(std::ostream& stream, int tabs, const std::string& tag, Attributes attributes = {},
            const char* tagEnd = ">")
        : out(stream), depth(tabs), name(tag)
    {
        line(out, depth, tagStart(name, attributes) + tagEnd);
    }
    ~Element() { line(out, depth, "</" + name + ">"); }
    // A copy would write the end tag a second time. Even so, child can return an Element, as its
    // braces build the object directly in the caller's place.
    Element(const Element&) = delete;

    Element child(const std::string& tag, Attributes attributes = {}, const char* tagEnd = ">") const
    {
        return {out, depth + 1, tag, attributes, tagEnd};
    }
    void empty(const char* tag, Attributes attributes) const
    {
        line(out, depth + 1, tagStart(tag, attributes) + " />");
    }
    void text(const std::string& content) const { line(out, depth + 1, xmlencode(content)); }

    /** An empty digest, and the description. */
    void describe(const std::string& description) const
    {
        child("digest");
        child("description").text(description);
    }

private:
    std::ostream& out;
    int depth;
    std::string name;
};

/** A comment, a list that `fill` fills, and an empty line. */
void section(std::ostream& out, const std::string& comment, const std::string& list, auto fill)
{
    line(out, 1, "<!--" + comment + "-->");
    // The temporary list lives until fill has returned, so its end tag comes after the entries and
    // before the empty line.
    fill(Element(out, 1, list));
    out << '\n';
}

void writePorts(std::ostream& out, const char* comment, const std::string& kind,
                const std::vector<std::string>& texts)
{
    section(out, comment, kind + "list", [&](const Element& list) {
        // The position becomes the id, counted from 0. As a name the text has all its markup
        // escaped, as a description it keeps the tags that xmlencode knows.
        for (size_t i = 0; i < texts.size(); i++)
            list.child(kind, {{"id", std::to_string(i)}, {"name", texts[i]}}).describe(texts[i]);
    });
}

std::string withObjectMarkup(std::string text, const std::string& name)
{
    const std::string marked = "<o>" + name + "</o>";
    // The search goes on behind the inserted tags: they contain the name again, and the loop would
    // not end. For "foo" in "foo and foo" the first match is at 0 and the search continues at 10,
    // the length of "<o>foo</o>". An empty name would be found everywhere, so it is excluded.
    for (size_t at = 0; !name.empty() && (at = text.find(name, at)) != text.npos; at += marked.size())
        text.replace(at, name.size(), marked);
    return text;
}

const char* allowed(bool isHidden)
{
    return isHidden ? "0" : "1";
}

std::string valueText(const MaxAttribute& attribute, const std::string& name)
{
    std::string text;
    if (name == "enumvals") {
        std::vector<std::string> choices;
        attribute.GetEnumChoices(choices, "");
        // Each choice is followed by a space, so "a" and "b" give "a b " here; TrimRight then
        // takes off the last one.
        for (const std::string& choice : choices) text += choice + ' ';
    } else {
        text = attribute.GetValueOf(gensym(name.c_str()), "");
    }
    TrimRight(text);
    return text;
}

}

std::string xmlencode(std::string_view text)
{
    std::string encoded;
    encoded.reserve(text.size() + text.size() / 10);
    // Each pass removes at least one character, so the loop ends. "<m>a<b</m>" becomes
    // "<m>a&lt;b</m>", since "<b" without its ">" is no tag. An "&" is escaped even when it begins
    // an entity: "&lt;" becomes "&amp;lt;".
    while (!text.empty()) {
        const size_t markup = markupLength(text);
        encoded += markup ? std::string(text.substr(0, markup)) : escaped(text[0]);
        text.remove_prefix(markup ? markup : 1);
    }
    return encoded;
}

void MaxAttribute::WriteReferenceXml(std::ostream& out) const
{
    // Depth 2 fits the list that WriteAttributes has opened at depth 1. The list below is declared
    // later than this element and is therefore closed first.
    const Element element(out, 2, "attribute",
                          {{"name", GetName()},
                           {"get", allowed(IsGetOpaqueUser())},
                           {"set", allowed(IsSetOpaqueUser())},
                           {"type", GetTypeName()},
                           {"size", "1"}});
    element.child("digest").text(GetLabel());
    element.child("description").text(GetDescription(GetLabel()));

    const Element list = element.child("attributelist");
    AttributeNames names;
    GetAttributeNames(static_cast<t_object*>(attribute), names, SortAlphabetically);
    for (const std::string& name : names) {
        if (name == "description" || name == "digest") continue;
        const MaxAttribute sub(attribute, name);
        list.empty("attribute", {{"name", name},
                                 {"get", allowed(sub.IsGetOpaqueUser())},
                                 {"set", allowed(sub.IsSetOpaqueUser())},
                                 {"type", sub.GetTypeName()},
                                 {"value", valueText(*this, name)}});
    }
}

void GenerateXmlDocumentation(t_object* x, const std::string& stylesheet, const int& sortMode,
                              const std::string& copyright)
{
    InitCommonSymbols();
    MaxXmlDocumentation page(x);
    page.SetStylesheet(stylesheet);
    page.SetAttributeSortMode(sortMode);
    page.SetCopyright(copyright);
    page.Write();
}

std::string MaxXmlDocumentation::GetDocumentationFolder() const
{
    return folder.empty() ? PathIn(path_getdefault(), "") : folder;
}

void MaxXmlDocumentation::Write() const
{
    using Page = MaxXmlDocumentation;
    // The whole page is built in memory, so that the file is touched only once the text is
    // complete.
    std::ostringstream out;
    WriteHeader(out);
    out << "<c74object name=\"" << GetClassName() << "\">\n";
    for (const auto write :
         {&Page::WriteDescription, &Page::WriteMetadata, &Page::WriteInlets, &Page::WriteOutlets,
          &Page::WriteArguments, &Page::WriteAttributes, &Page::WriteMessages, &Page::WriteSeeAlso,
          &Page::WriteMenuItems, &Page::WriteExamples})
        (this->*write)(out);
    out << "\n</c74object>\n\n";

    const std::string path = GetDocumentationFolder() + "/" + GetClassName() + ".maxref.xml";
    if (WriteTextFile(path, out.str()))
        object_post(object, "documentation generated in %s", path.c_str());
    else
        object_error(object, "could not create %s", path.c_str());
}

void MaxXmlDocumentation::WriteHeader(std::ostream& out) const
{
    out << "<?xml version=\"1.0\" encoding=\"utf-8\" standalone=\"yes\"?>\n\n"
        << "<?xml-stylesheet href=\"" << stylesheet << "\" type=\"text/xsl\"?>\n\n";
}

void MaxXmlDocumentation::WriteDescription(std::ostream& out) const
{
    Element(out, 1, "digest").text(GetClassDigest());
    {
        // The block closes the element before the empty line. The text is written with line,
        // because Element::text would escape all but a few of the tags that a description may
        // contain.
        const Element description(out, 1, "description");
        line(out, 2, withObjectMarkup(withEntities(GetClassDescription()), GetClassName()));
    }
    out << '\n';
}

void MaxXmlDocumentation::WriteMetadata(std::ostream& out) const
{
    const std::pair<const char*, std::string> entries[] = {{"author", DocumentationAuthor},
                                                           {"copyright", xmlencode(copyright)},
                                                           {"version", xmlencode(GetExternalVersion())}};
    section(out, "METADATA", "metadatalist", [&](const Element& list) {
        for (const auto& [name, text] : entries) {
            const Element entry = list.child("metadata", {{"name", name}});
            line(out, 2, text); // the text is indented like its tags
        }
    });
}

void MaxXmlDocumentation::WriteInlets(std::ostream& out) const
{
    Texts texts;
    GetObjectListOfInletsDescription(texts);
    writePorts(out, "INLETS", "inlet", texts);
}

void MaxXmlDocumentation::WriteOutlets(std::ostream& out) const
{
    Texts texts;
    GetObjectListOfOutletsDescription(texts);
    writePorts(out, "OUTLETS", "outlet", texts);
}

void MaxXmlDocumentation::WriteArguments(std::ostream& out) const
{
    Texts names, descriptions, types;
    GetObjectListOfArguments(names, descriptions, types);
    section(out, "ARGUMENTS", "objarglist", [&](const Element& list) {
        // The three lists have the same length, since GetObjectListOfArguments adds to all of them
        // in each step, so one index serves them all.
        for (size_t i = 0; i < names.size(); i++)
            list.child("objarg", {{"name", names[i]}, {"type", types[i]}, {"optional", "1"}}, "> ")
                .describe(descriptions[i]);
    });
}

void MaxXmlDocumentation::WriteAttributes(std::ostream& out) const
{
    // The list passed in is not used: WriteReferenceXml takes the stream and writes at its own
    // fixed depth.
    section(out, "ATTRIBUTES", "attributelist", [&](const Element&) {
        for (const std::string& name : GetStorableAttributes(object, sortMode)) {
            MaxAttribute(object, name).WriteReferenceXml(out);
            out << '\n';
        }
    });
}

void MaxXmlDocumentation::WriteMessages(std::ostream& out) const
{
    std::vector<MethodDescription> methods;
    getObjectMethodsDescription(methods);
    section(out, "MESSAGES", "methodlist", [&](const Element& list) {
        for (const auto& [name, description, names, types] : methods) {
            const Element method = list.child("method", {{"name", name}});
            {
                // The block closes the argument list before the digest begins.
                const Element arguments = method.child("arglist");
                // Text 0 belongs to no argument. Starting at 1 also covers a method whose lists
                // are empty.
                for (size_t i = 1; i < names.size(); i++)
                    arguments.empty("arg",
                                    {{"name", names[i]}, {"type", types[i]}, {"optional", "0"}, {"id", "0"}});
            }
            method.describe(description);
        }
    });
}

void MaxXmlDocumentation::WriteSeeAlso(std::ostream& out) const
{
    Texts names;
    GetSeeAlsoList(names);
    section(out, "SEEALSO", "seealsolist", [&](const Element& list) {
        for (const std::string& name : names) list.empty("seealso", {{"name", name}});
    });
}

void MaxXmlDocumentation::WriteMenuItems(std::ostream& out) const
{
    section(out, "MENU ITEMS", "menuitemlist", [](const Element&) {});
}

void MaxXmlDocumentation::WriteExamples(std::ostream& out) const
{
    // The list's two tags are written with nothing between them.
    section(out, "EXAMPLE", "examplelist", [](const Element&) {});
}

}
