// Types that a file declares.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** The file's own type of this signature. When it has none it gets one, which completes the predefined type if
 *  there is such. Null only when there is no memory. */
MatrixType* declareMatrixType(SdifFile* file, SdifSignature signature);
FrameType* declareFrameType(SdifFile* file, SdifSignature signature);

}
