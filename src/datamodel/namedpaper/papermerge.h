// A user may have several programs open, each with a data model that has read his papers. What one of them
// writes must not cost him what another has written since.
#pragma once

#include "base/bytebuffer.h"

namespace drv {

// The papers of `ours` and `theirs`, two documents that both began as `before`: each change is in, and of a
// paper that both have changed, ours. `before` may be empty. Throws ExceptionXml for a document that can't be
// read.
ByteBuffer MergePapers(ByteBuffer const& before, ByteBuffer const& ours, ByteBuffer const& theirs);

}  // namespace drv
