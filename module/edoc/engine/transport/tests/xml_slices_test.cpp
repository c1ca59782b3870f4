/*
 * Checks XmlSlices on one text that joins the awkward cases: a List inside a comment, a prefix
 * declared anew, and an element without an end tag.
 */
#include "module/edoc/engine/transport/xml_slices.h"
#include "platform/base/check.h"

// Each element gets the declarations that it uses and has only from its ancestors.
int main()
{
    const QByteArray xml =
        R"(<?xml version="1.0"?><e:All xmlns:e="E" xmlns:a="A" xmlns:b='B' xmlns:c="C"><!-- <List> -->
<List xmlns="D"><a:First>at 10:20</a:First><Second xmlns:c="own"
	b:key="c:1"><c:Part/></Second><e:Third/></List><Other><a:First/></Other></e:All>)";
    // The "10:" in the text looks like a prefix, but no declaration matches it.
    const std::vector<QByteArray>
        slices = XmlSlices(xml, {"List"}),
        expected{R"(<a:First xmlns="D" xmlns:a="A">at 10:20</a:First>)",
            "<Second xmlns=\"D\" xmlns:b='B' xmlns:c=\"own\"\n\tb:key=\"c:1\"><c:Part/></Second>",
            R"(<e:Third xmlns="D" xmlns:e="E"/>)"};
    CHECK(slices == expected);
    return failures;
}
