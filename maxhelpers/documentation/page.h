// The reference page of a class, "NAME.maxref.xml", in the host's format.
//
// The page is made from an object of the class: from the texts that the class has registered (records.h) and
// from the object's storable attributes. A section for which there are no texts stays empty. Main thread
// only.
#pragma once

#include "maxhelpers/attributes/lists.h"

namespace dovramax {

inline constexpr char DocumentationAuthor[] = "Dovra";
inline constexpr char DocumentationCopyright[] = "(c) Dovra";
inline constexpr char DocumentationStylesheet[] = "./_c74_ref.xsl";

/** Escapes a text for XML, but for the markup of descriptions: <m>, <o>, <i>, <b>, their ends, and <br/>. */
std::string xmlencode(std::string_view text);

void GenerateXmlDocumentation(t_object* x, const std::string& stylesheet, const int& sortMode,
                              const std::string& copyright);

class MaxXmlDocumentation
{
public:
    using Texts = std::vector<std::string>;

    explicit MaxXmlDocumentation(t_object* documented) : object(documented) {}

    void SetAttributeSortMode(int mode) { sortMode = mode; }
    void SetStylesheet(const std::string& text) { stylesheet = text; }
    void SetCopyright(const std::string& text) { copyright = text; }
    void SetDocumentationFolder(const std::string& path) { folder = path; }
    std::string GetStylesheet() const { return stylesheet; }
    std::string GetCopyright() const { return copyright; }
    /** The host's default folder unless another was set. */
    std::string GetDocumentationFolder() const;

    /** Writes the file and posts its path, or an error when it couldn't be written; an old page is then
        unchanged. */
    void Write() const;

    // The parts of a page, in their order.
    void WriteHeader(std::ostream& out) const;
    void WriteDescription(std::ostream& out) const;
    void WriteMetadata(std::ostream& out) const;
    void WriteInlets(std::ostream& out) const;
    void WriteOutlets(std::ostream& out) const;
    void WriteArguments(std::ostream& out) const;
    void WriteAttributes(std::ostream& out) const;
    void WriteMessages(std::ostream& out) const;
    void WriteSeeAlso(std::ostream& out) const;
    void WriteMenuItems(std::ostream& out) const;
    void WriteExamples(std::ostream& out) const;

    // These functions read the texts that the class has registered (pageContent.cpp).
    struct MethodDescription
    {
        std::string name;
        std::string description;
        Texts argumentNames; // in both lists, the first text is empty and belongs to no argument
        Texts argumentTypes;
    };

    std::string GetClassName() const;
    std::string GetClassDescription() const;
    std::string GetClassDigest() const;
    std::string GetExternalVersion() const;
    void GetSeeAlsoList(Texts& names) const;
    void GetObjectListOfAttributes(Texts& names, int mode) const;
    void GetObjectListOfArguments(Texts& names, Texts& descriptions, Texts& types) const;
    void GetObjectListOfInletsDescription(Texts& texts) const;
    void GetObjectListOfOutletsDescription(Texts& texts) const;
    void getObjectMethodsDescription(std::vector<MethodDescription>& methods) const;
    /** The names of all messages of the class, documented or not. With `filter`, those that only the host
        sends are left out. */
    void GetObjectListOfMethods(Texts& names, bool filter) const;
    static void RemoveServiceMethods(Texts& names);

private:
    t_object* object;
    int sortMode = SortAlphabetically;
    std::string stylesheet = DocumentationStylesheet;
    std::string copyright = DocumentationCopyright;
    std::string folder;
};

}
