// What a printer offers, from the file settings.ini of its description (see base/product.h). People write it:
//
//   copies = 1, 1..999                          the default, then the range
//   sides = one-sided, two-sided-long-edge      the default, then the other choices
//   media-col/media-type = stationery, labels   a member of a collection
//   media-col/media-type = labels, "felt"       a choice of the printer's own: the vocabulary gets it, too
//   media-col/kdrv-media-size-option = iso-a4, "prc-32k" 9700x15100
//                                               a size of the printer's own, where it stands first: its sides
//   output-bin? = automatic, main               the user may leave it open
//   toner-saver? = , standard                   a job begins without it
//   cover-front?/media-col/media-color = white  a job may be without the whole collection
//   job-save-disposition/save-info/save-location =      its values have the names that users give them
//
// Settings and their choices have the names of the vocabulary; the example "vocabulary" lists them. Lengths
// are hundredths of a millimetre, resolutions dots per inch, as in 600x600, and a text is the whole rest of
// the line. What isn't in the file, the printer doesn't have. Covers, exceptions and inserts that can have
// several sizes have no usual one: they are on that of the job.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/bytebuffer.h"
#include "base/dimension.h"
#include "datamodel/attributes/attributeid.h"

namespace drv {

class ProductData;

struct DescribedPageSize {
    ValueId value;
    Dimension width, length;
};

// The capabilities and defaults that such a file states, as the document in which printers report theirs. A
// line with a mistake is left out, and told as "settings.ini:3: there is no setting side".
struct DescribedSettings {
    ByteBuffer document;                       // empty when nothing is described
    std::vector<DescribedPageSize> pageSizes;  // those with sides, which the document can't have
    std::vector<std::string> mistakes;
};
DescribedSettings ReadDescribedSettings(std::string_view text, std::string const& fileName);

// Answers for the printer. Belongs to one thread.
class DevCapInterface {
public:
    void Initialize(ProductData const& product);  // reads the file at once

    // The document, and the mistakes with a line each. Always true.
    bool GetCapabilitiesReply(ByteBuffer& reply, CKString& mistakes) const;
    std::vector<DescribedPageSize> const& GetPageSizes() const noexcept { return pageSizes_; }

private:
    ByteBuffer reply_;
    std::vector<DescribedPageSize> pageSizes_;
    CKString mistakes_;
};

}  // namespace drv
