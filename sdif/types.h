// Types that a file declares.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** The file's own type with this signature. If there is none, a new type is made; it extends the predefined
 *  type with the same signature, if there is one. Null only when there is no memory. */
MatrixType* declareMatrixType(SdifFile* file, SdifSignature signature);
FrameType* declareFrameType(SdifFile* file, SdifSignature signature);

}
