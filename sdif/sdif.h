/* The SDIF file library, for C and C++.
 *
 * SDIF files hold time series of sound descriptions: frames with a time, a type and a stream id, each holding
 * typed matrices, after a header with name-value tables, type declarations and stream descriptions. Everything
 * on a file goes through its handle, an SdifFile. Call SdifGenInitCond(NULL) before anything else.
 *
 *     writing: SdifFOpen, fill tables and types, SdifFWriteGeneralHeader, SdifFWriteAllASCIIChunks, then for
 *              each frame SdifFWriteFrameAndOneMatrix, or SdifFSetCurrFrameHeader, SdifFWriteFrameHeader and
 *              one SdifFWriteMatrix for each matrix; SdifFClose.
 *     reading: SdifReadFile with callbacks, or SdifFOpen, SdifFReadGeneralHeader, SdifFReadAllASCIIChunks, then
 *              while SdifFCurrSignature is not 0: SdifFReadFrameHeader, for each matrix SdifFReadMatrixHeader
 *              and SdifFReadMatrixData or SdifFSkipMatrixData, SdifFGetSignature; SdifFClose.
 *
 * Reading and writing functions return the number of bytes moved, functions that answer a question 1 or 0.
 * Failures go to the installed callbacks and into the handle's error list. Fatal ones (level 0) also call the
 * exit callback, which ends the process until SdifSetExitFunc installs another one, or none. A handle belongs to
 * one thread at a time; a text that a record returns lives as long as the record.
 */
#ifndef SDIF_SDIF_H
#define SDIF_SDIF_H

#include <stddef.h>
#include <stdint.h>
#include <stdio.h>

#ifdef __cplusplus
extern "C" {
#endif

/* ------------------------------------------------------------------------------------ signatures and codes */

/** Four characters, the first in the most significant byte; 0 is "no signature". */
typedef uint32_t SdifSignature;

/** What a matrix holds. The low byte of every code is the width of a value in bytes. */
enum SdifDataType
{
    SdifFloat4 = 0x0004,
    SdifFloat8 = 0x0008,
    SdifInt1 = 0x0101,
    SdifInt2 = 0x0102,
    SdifInt4 = 0x0104,
    SdifUInt1 = 0x0201,
    SdifUInt2 = 0x0202,
    SdifUInt4 = 0x0204,
    SdifChar = 0x0301
};

/** How a file is opened; a handle without a stream only holds types and tables. */
enum SdifMode
{
    SdifWriteMode = 1,
    SdifReadMode = 2,
    SdifReadWriteMode = 3,
    SdifNoStreamMode = 4
};

enum
{
    SdifFormatVersion = 3,
    SdifTypesVersion = 1
};

/** The size of a frame that is too large for its size field, or was never known. */
#define SDIF_UNKNOWN_SIZE 0xFFFFFFFFu

/** Stream ids of the header chunks. */
#define SDIF_TABLE_STREAM 0xFFFFFFFDu
#define SDIF_TYPES_STREAM 0xFFFFFFFEu
#define SDIF_STREAM_IDS_STREAM 0xFFFFFFFCu

enum SdifErrorLevel
{
    SdifLevelFatal,
    SdifLevelError,
    SdifLevelWarning,
    SdifLevelRemark,
    SdifLevelMessage
};

/** The numbers of errors (`Tag` of an error record). */
enum SdifErrorCode
{
    SdifErrUnknown,
    SdifErrNone,
    SdifErrDataType,
    SdifErrBadString,
    SdifErrEndOfFile,
    SdifErrRedefined,
    SdifErrUndefined,
    SdifErrSyntax,
    SdifErrNoTypesFile,
    SdifErrBadType,
    SdifErrBadHeader,
    SdifErrRecursive,
    SdifErrInterpret,
    SdifErrOnlyOneChunk,
    SdifErrTypeFixed,
    SdifErrBadMode,
    SdifErrBadStandardFile,
    SdifErrSameFile,
    SdifErrFormatVersion,
    SdifErrMatrixUsed,
    SdifErrNoComponent,
    SdifErrFreeNull,
    SdifErrMemory,
    SdifErrIndex,
    SdifErrFileNotFound,
    SdifErrPredefined,
    SdifErrOrder,
    SdifErrFixedType,
    SdifErrValueType,
    SdifErrNotFound,
    SdifErrExists,
    SdifErrWordCut,
    SdifErrTokenTooLong,
    SdifNumErrors
};

/* ------------------------------------------------------------------------------------ hash tables and lists */

typedef struct HashEntry HashEntry;

/** Frees the data of an entry or element. */
typedef void (*SdifKiller)(void* data);

/** A hash table from texts or 32-bit integers to data. The order of iteration must not change, because it is
 *  the order of lines in files: buckets from 0 on; within a bucket, the newest text comes first, and integers
 *  are ascending. */
typedef struct HashTable
{
    HashEntry** Table;
    uint32_t HashSize;
    int32_t IndexType; /* SdifTextKeys or SdifIntegerKeys */
    SdifKiller Killer;
    uint32_t NbData;
} HashTable;

enum
{
    SdifTextKeys,
    SdifIntegerKeys
};

typedef struct HashTableIterator
{
    HashTable* HTable;
    uint32_t BucketIndex;
    HashEntry* Curr; /* the entry that comes next */
} HashTableIterator;

typedef struct ListNode
{
    struct ListNode* Next;
    void* Data;
} ListNode;

typedef struct List
{
    ListNode* Head;
    ListNode* Tail;
    ListNode* Curr; /* the element that the iteration returned last */
    SdifKiller Killer;
    uint32_t NbData;
} List;

/** A stock from which lists take their nodes; each thread has one. Node 0 of a block links to the block
 *  before. */
typedef struct ListNStock
{
    ListNode* Blocks;
    uint32_t NodesPerBlock;
    uint32_t NbBlocks;
    uint32_t NextFree;
    ListNode* Trash;
} ListNStock;

/** A text that grows, read from `NbCharRead` on. */
typedef struct SdifString
{
    char* Str;
    size_t TotalSize;
    size_t SizeW;
    size_t NbCharRead;
} SdifString;

/* ------------------------------------------------------------------------------------------- types, tables */

typedef struct ColumnDef
{
    char* Name;
    uint32_t Num;
} ColumnDef;

/** A matrix type: names the columns of matrices. If it extends a predefined type, `Pre`, its columns are
 *  numbered after those of `Pre`. */
typedef struct MatrixType
{
    SdifSignature Signature;
    struct MatrixType* Pre;
    List* Columns;
    uint32_t NbColumns;
    int32_t ModifMode; /* 1 while columns may be added */
} MatrixType;

typedef struct Component
{
    SdifSignature MtrxS;
    char* Name;
    uint32_t Num;
} Component;

/** Names the matrices that a frame may hold. */
typedef struct FrameType
{
    SdifSignature Signature;
    struct FrameType* Pre;
    HashTable* Components;
    uint32_t NbOwnComponents;
    uint32_t NbComponents;
    int32_t ModifMode;
} FrameType;

typedef struct NameValue
{
    char* Name;
    char* Value;
} NameValue;

typedef struct NameValueTable
{
    struct HashTable* HashTable;
    uint32_t NumTable; /* from 1 */
    uint32_t StreamID;
} NameValueTable;

typedef struct NameValuesL
{
    List* NVTList;
    NameValueTable* CurrNVT;
    uint32_t HashSize;
} NameValuesL;

typedef struct StreamID
{
    uint32_t NumID;
    char* Source;
    char* TreeWay;
} StreamID;

/** Entries by their NumID. */
typedef HashTable StreamIDTable;

typedef struct SignatureTab
{
    uint32_t NbSignMax;
    uint32_t NbSign;
    SdifSignature* Tab;
} SignatureTab;

/* --------------------------------------------------------------------------------------- frames and matrices */

typedef struct FrameHeader
{
    SdifSignature Signature;
    uint32_t Size;
    uint32_t NbMatrix;
    uint32_t NumID;
    double Time; /* seconds */
} FrameHeader;

typedef struct MatrixHeader
{
    SdifSignature Signature;
    uint32_t DataType;
    uint32_t NbRow;
    uint32_t NbCol;
} MatrixHeader;

/** A matrix in memory: rows one after another, in the byte order of this machine. */
typedef struct MatrixData
{
    MatrixHeader* Header;
    int32_t ForeignHeader; /* 1: the header isn't freed with the matrix */
    uint64_t Size;         /* bytes in the file, with header and padding */
    void* Data;
    size_t AllocSize;
} MatrixData;

typedef struct FrameData
{
    FrameHeader* Header;
    MatrixData** Matrix_s; /* one for each component of the frame's type */
} FrameData;

typedef struct OneRow
{
    uint32_t DataType;
    uint32_t NbData;
    void* Data;
    uint32_t NbGranuleAlloc; /* allocated blocks of 1024 bytes */
} OneRow;

typedef struct TimePosition
{
    double Time;
    int64_t Pos;
} TimePosition;

typedef List TimePositionL;

/* ------------------------------------------------------------------------------------------------ selections */

enum SdifRangeKind
{
    SdifSingleValue = 0,
    SdifRange = 8,
    SdifDeltaRange = 9
};

typedef union SdifSelectValue
{
    uint32_t integer; /* also a signature */
    double real;
    const char* string;
} SdifSelectValue;

/** One value, the values from `value` to `second`, or those at most `second` away from `value`. */
typedef struct SdifSelectElement
{
    SdifSelectValue value;
    SdifSelectValue second;
    int32_t kind;
} SdifSelectElement;

/** Flags for the values 0 to `max`, and the answer for all others. */
typedef struct SdifSelectIntMask
{
    uint32_t num;
    uint32_t max;
    char* mask;
    int32_t openend;
} SdifSelectIntMask;

/** The parts of a file that a reader gets. An empty list selects everything of its kind. */
typedef struct SdifSelection
{
    char* filename;
    char* basename;
    List* stream;
    List* frame;
    List* matrix;
    List* column;
    List* row;
    List* time;
    SdifSelectIntMask streamMask;
    SdifSelectIntMask rowMask;
    SdifSelectIntMask columnMask;
} SdifSelection;

/* ------------------------------------------------------------------------------------------------ the handle */

typedef struct SdifError
{
    uint32_t Tag;
    uint32_t Level;
    char* UserMess;
} SdifError;

struct SdifFile;

/** The newest errors of a file, oldest first. */
typedef struct SdifErrorList
{
    List* Errors;
    struct SdifFile* File;
} SdifErrorList;

enum
{
    SdifMaxUserData = 10
};

typedef struct SdifFile
{
    char* Name;
    int32_t Mode;
    int32_t IsSeekable;
    uint32_t FormatVersion;
    uint32_t TypesVersion;
    NameValuesL* NameValues;
    HashTable* MatrixTypesTable;
    HashTable* FrameTypesTable;
    StreamIDTable* StreamIDsTable;
    TimePositionL* TimePositions;
    SdifSelection* Selection;
    FILE* Stream;
    SdifSignature CurrSignature;
    FrameHeader* CurrFramH;
    MatrixHeader* CurrMtrxH;
    FrameType* CurrFramT;
    MatrixType* CurrMtrxT;
    double PrevTime;
    SignatureTab* MtrxUsed;
    OneRow* CurrOneRow;
    MatrixData* CurrMtrxData;
    uint64_t ChunkSize;
    int64_t CurrFramPos;
    int64_t Pos;
    uint16_t TypeDefRead;
    uint16_t StreamIDsRead;
    char* TextStreamName;
    FILE* TextStream;
    uint32_t NbErrorsByLevel[5];
    SdifErrorList* Errors;
    uint32_t NbUserData;
    void* UserData[SdifMaxUserData];
} SdifFile;

/* ---------------------------------------------------------------------------------------------- global state */

extern uint32_t gSdifInitialised;
extern SdifFile* gSdifPredefinedTypes; /* its two types tables hold the predefined types */
extern uint32_t gSdifErrorOutputEnabled;
extern FILE* SdifStdErr;
/* These three and the stock are unused, and exist only for programs that link to them. */
extern char gSdifErrorMess[1024];
extern char gSdifString[1024];
extern char gSdifString2[1024];
extern ListNStock gSdifListNodeStock;

/* ------------------------------------------------------------------------- set-up, open, close, errors, places */

/** Sets the library up; `typesFileName` may name a types file in place of the usual one. */
void SdifGenInit(const char* typesFileName);
/** As SdifGenInit, but does nothing when the library is set up already. */
void SdifGenInitCond(const char* typesFileName);
void SdifGenKill(void);
void SdifPrintVersion(void);
void SdifFLoadPredefinedTypes(SdifFile* file, const char* typesFileName);

/** `name` may carry a selection after "::"; "", "-", "stdin", "stdout", "stderr" are the standard streams. */
SdifFile* SdifFOpen(const char* name, int mode);
SdifFile* SdifFOpenText(SdifFile* file, const char* name, int mode);
void SdifFClose(SdifFile* file);
/** The binary stream for 's', the text stream for 't'. */
FILE* SdifFGetFILE_SwitchVerbose(SdifFile* file, int which);

int SdifFGetPos(SdifFile* file, int64_t* pos);
int SdifFSetPos(SdifFile* file, const int64_t* pos);
int SdifFRewind(SdifFile* file);
int SdifFTruncate(SdifFile* file);

void SdifFAddUserData(SdifFile* file, void* data);
void* SdifFGetUserData(SdifFile* file, int index);

/** Error and warning callback; `file` and `error` may be null. */
typedef void (*SdifErrorFunc)(unsigned code, int level, const char* message, SdifFile* file, SdifError* error,
                              const char* sourceFile, int sourceLine);
typedef void (*SdifExitFunc)(void);
void SdifSetErrorFunc(SdifErrorFunc function);
void SdifSetWarningFunc(SdifErrorFunc function);
void SdifSetExitFunc(SdifExitFunc function);
void SdifEnableErrorOutput(void);
void SdifDisableErrorOutput(void);
SdifError* SdifFLastError(SdifFile* file);
unsigned SdifFLastErrorTag(SdifFile* file);

/* ------------------------------------------------------------------------------- what the handle stands on now */

FrameHeader* SdifFCreateCurrFramH(SdifFile* file, SdifSignature signature);
MatrixHeader* SdifFCreateCurrMtrxH(SdifFile* file);
FrameHeader* SdifFSetCurrFrameHeader(SdifFile* file, SdifSignature signature, uint32_t size,
                                     uint32_t nbMatrix, uint32_t numID, double time);
MatrixHeader* SdifFSetCurrMatrixHeader(SdifFile* file, SdifSignature signature, uint32_t dataType,
                                       uint32_t nbRow, uint32_t nbCol);

SdifSignature SdifFCurrSignature(SdifFile* file);
SdifSignature SdifFCleanCurrSignature(SdifFile* file);
SdifSignature SdifFCurrFrameSignature(SdifFile* file);
uint32_t SdifFCurrID(SdifFile* file);
double SdifFCurrTime(SdifFile* file);
uint32_t SdifFCurrNbMatrix(SdifFile* file);
SdifSignature SdifFCurrMatrixSignature(SdifFile* file);
uint32_t SdifFCurrDataType(SdifFile* file);
uint32_t SdifFCurrNbRow(SdifFile* file);
uint32_t SdifFCurrNbCol(SdifFile* file);
MatrixData* SdifFCurrMatrixData(SdifFile* file);
void* SdifFCurrMatrixDataPointer(SdifFile* file);
OneRow* SdifFCurrOneRow(SdifFile* file);
void* SdifFCurrOneRowData(SdifFile* file);
double SdifFCurrOneRowCol(SdifFile* file, uint32_t column);
double SdifFCurrOneRowColName(SdifFile* file, MatrixType* type, const char* columnName);
OneRow* SdifFSetCurrOneRow(SdifFile* file, const void* values);
OneRow* SdifFSetCurrOneRowCol(SdifFile* file, uint32_t column, double value);

SdifSignature SdifFIsInMtrxUsed(SdifFile* file, SdifSignature signature);
SignatureTab* SdifFPutInMtrxUsed(SdifFile* file, SdifSignature signature);
SignatureTab* SdifFReInitMtrxUsed(SdifFile* file);

HashTable* SdifFGetMatrixTypesTable(SdifFile* file);
HashTable* SdifFGetFrameTypesTable(SdifFile* file);
NameValuesL* SdifFNameValueList(SdifFile* file);
uint32_t SdifFNameValueNum(SdifFile* file);
StreamIDTable* SdifFStreamIDTable(SdifFile* file);

/* --------------------------------------------------------------------------------------------------- writing */

size_t SdifFWriteGeneralHeader(SdifFile* file);
size_t SdifFWriteAllASCIIChunks(SdifFile* file);
size_t SdifFWriteFrameHeader(SdifFile* file);
size_t SdifFWriteMatrixHeader(SdifFile* file);
size_t SdifFWriteMatrixData(SdifFile* file, const void* data);
size_t SdifFWritePadding(SdifFile* file, size_t padding);
size_t SdifFWriteMatrix(SdifFile* file, SdifSignature signature, uint32_t dataType, uint32_t nbRow,
                        uint32_t nbCol, const void* data);
size_t SdifFWriteOneRow(SdifFile* file);
size_t SdifFWriteFrameAndOneMatrix(SdifFile* file, SdifSignature frameSignature, uint32_t numID, double time,
                                   SdifSignature matrixSignature, uint32_t dataType, uint32_t nbRow,
                                   uint32_t nbCol, const void* data);
size_t SdifFWriteTextMatrix(SdifFile* file, SdifSignature signature, size_t length, const char* text);
size_t SdifFWriteTextFrame(SdifFile* file, SdifSignature frameSignature, uint32_t numID, double time,
                           SdifSignature matrixSignature, const char* text, size_t length);
size_t SdifFWriteTextFrameSdifString(SdifFile* file, SdifSignature frameSignature, uint32_t numID,
                                     double time, SdifSignature matrixSignature, const SdifString* string);
/** Change the frame written last, in place. */
int SdifUpdateChunkSize(SdifFile* file, size_t size);
int SdifUpdateFrameHeader(SdifFile* file, size_t size, uint32_t nbMatrix);

/* --------------------------------------------------------------------------------------- reading and skipping */

size_t SdifFReadGeneralHeader(SdifFile* file);
size_t SdifFReadAllASCIIChunks(SdifFile* file);
/** 1 when there was a signature, 4 at the end of the stream. */
int SdifFGetSignature(SdifFile* file, size_t* nbCharRead);
size_t SdifFReadFrameHeader(SdifFile* file);
size_t SdifFReadNextSelectedFrameHeader(SdifFile* file);
size_t SdifFReadMatrixHeader(SdifFile* file);
size_t SdifFReadMatrixData(SdifFile* file);
size_t SdifFReadOneRow(SdifFile* file);
size_t SdifFReadPadding(SdifFile* file, size_t padding);
size_t SdifFReadAndIgnore(SdifFile* file, size_t bytes);

size_t SdifFSkip(SdifFile* file, size_t bytes);
size_t SdifFSkipOneRow(SdifFile* file);
size_t SdifFSkipMatrixData(SdifFile* file);
size_t SdifFSkipMatrix(SdifFile* file);
size_t SdifFSkipFrameData(SdifFile* file);

int SdifFTestMatrixHeader(SdifFile* file);
int SdifFTestMatrixWithFrameHeader(SdifFile* file);
int SdifFTestDataType(SdifFile* file);
int SdifFTestNotEmptyMatrix(SdifFile* file);
int SdifFTestNbColumns(void);

/* ----------------------------------------------------------------------------------------------- whole files */

typedef int (*SdifOpenFileFunc)(SdifFile* file, void* userData);                    /* 0: stop */
typedef int (*SdifFrameFunc)(SdifFile* file, void* userData);                       /* 0: skip the frame */
typedef int (*SdifMatrixFunc)(SdifFile* file, int matrixIndex, void* userData);     /* 0: skip the matrix */
typedef int (*SdifMatrixDataFunc)(SdifFile* file, int matrixIndex, void* userData); /* 0: stop */
typedef void (*SdifCloseFileFunc)(SdifFile* file, void* userData);

/** Reads a file from its header to its end; every callback may be null. */
size_t SdifReadFile(const char* name, SdifOpenFileFunc openFile, SdifFrameFunc frame, SdifMatrixFunc matrix,
                    SdifMatrixDataFunc matrixData, SdifCloseFileFunc closeFile, void* userData);
size_t SdifReadSimple(const char* name, SdifMatrixDataFunc matrixData, void* userData);

/** How often a frame type came on a stream, or a matrix type in those frames. Ranges without a value go from
 *  the largest double to the lowest. */
typedef struct SdifQueryElement
{
    SdifSignature Signature;
    uint32_t Count;
    int32_t Parent; /* -1 for frames; for matrices the index of their frame element */
    uint32_t StreamID;
    double TimeMin, TimeMax;
    double NbMatrixMin, NbMatrixMax;
    double NbColMin, NbColMax;
    double NbRowMin, NbRowMax;
} SdifQueryElement;

typedef struct SdifQueryTree
{
    int32_t NbElements;
    int32_t NbMatrixElements;
    int32_t CurrentFrameElement;
    int32_t AllocatedElements;
    SdifQueryElement* Elements;
    double StartTime, EndTime;
} SdifQueryTree;

SdifQueryTree* SdifCreateQueryTree(int max);
SdifQueryTree* SdifInitQueryTree(SdifQueryTree* tree);
void SdifFreeQueryTree(SdifQueryTree* tree);
size_t SdifQuery(const char* name, SdifOpenFileFunc openFile, SdifQueryTree* tree);

/* ------------------------------------------------------------------------------------- headers, rows, matrices */

FrameHeader* SdifCreateFrameHeader(SdifSignature signature, uint32_t size, uint32_t nbMatrix, uint32_t numID,
                                   double time);
FrameHeader* SdifCreateFrameHeaderEmpty(SdifSignature signature);
void SdifKillFrameHeader(FrameHeader* header);
/** Returns 16: the bytes of a frame header that are included in the frame's size. */
uint32_t SdifSizeOfFrameHeader(void);

MatrixHeader* SdifCreateMatrixHeader(SdifSignature signature, uint32_t dataType, uint32_t nbRow,
                                     uint32_t nbCol);
MatrixHeader* SdifCreateMatrixHeaderEmpty(void);
void SdifKillMatrixHeader(MatrixHeader* header);
/** Bytes of a matrix in a file: header, data, padding. */
size_t SdifSizeOfMatrix(uint32_t dataType, uint32_t nbRow, uint32_t nbCol);

/* Rows and columns count from 1. */
MatrixData* SdifCreateMatrixData(SdifSignature signature, uint32_t dataType, uint32_t nbRow, uint32_t nbCol);
void SdifKillMatrixData(MatrixData* matrix);
int SdifMatrixDataRealloc(MatrixData* matrix, size_t bytes);
double SdifMatrixDataGetValue(MatrixData* matrix, uint32_t row, uint32_t column);
MatrixData* SdifMatrixDataPutValue(MatrixData* matrix, uint32_t row, uint32_t column, double value);
double SdifMatrixDataColNameGetValue(HashTable* matrixTypes, MatrixData* matrix, uint32_t row,
                                     const char* columnName);
MatrixData* SdifMatrixDataColNamePutValue(HashTable* matrixTypes, MatrixData* matrix, uint32_t row,
                                          const char* columnName, double value);
void SdifCopyMatrixDataToFloat4(MatrixData* matrix, float* destination);

OneRow* SdifCreateOneRow(uint32_t dataType, uint32_t nbGranuleAlloc);
OneRow* SdifReInitOneRow(OneRow* row, uint32_t dataType, uint32_t nbData);
void SdifKillOneRow(OneRow* row);
OneRow* SdifOneRowPutValue(OneRow* row, uint32_t column, double value);
double SdifOneRowGetValue(OneRow* row, uint32_t column);
double SdifOneRowGetValueColName(OneRow* row, MatrixType* type, const char* columnName);

FrameData* SdifCreateFrameData(HashTable* frameTypes, SdifSignature signature, uint32_t numID, double time);
void SdifKillFrameData(HashTable* frameTypes, FrameData* frame);
FrameData* SdifFrameDataPutNthMatrixData(FrameData* frame, uint32_t n, MatrixData* matrix);
FrameData* SdifFrameDataPutComponentMatrixData(HashTable* frameTypes, FrameData* frame,
                                               const char* componentName, MatrixData* matrix);
MatrixData* SdifFrameDataGetNthMatrixData(FrameData* frame, uint32_t n);
MatrixData* SdifFrameDataGetComponentMatrixData(HashTable* frameTypes, FrameData* frame,
                                                const char* componentName);

TimePosition* SdifCreateTimePosition(double time, int64_t pos);
void SdifKillTimePosition(void* timePosition);
TimePositionL* SdifCreateTimePositionL(void);
void SdifKillTimePositionL(TimePositionL* list);
TimePositionL* SdifTimePositionLPutTail(TimePositionL* list, double time, int64_t pos);
TimePosition* SdifTimePositionLGetTail(TimePositionL* list);

/* ----------------------------------------------------------------------------------------------------- types */

MatrixType* SdifCreateMatrixType(SdifSignature signature, MatrixType* predefined);
void SdifKillMatrixType(void* type);
ColumnDef* SdifCreateColumnDef(const char* name, uint32_t num);
void SdifKillColumnDef(void* column);
MatrixType* SdifMatrixTypeInsertTailColumnDef(MatrixType* type, const char* name);
ColumnDef* SdifMatrixTypeGetColumnDef(MatrixType* type, const char* name);
uint32_t SdifMatrixTypeGetNumColumnDef(MatrixType* type, const char* name);
ColumnDef* SdifMatrixTypeGetNthColumnDef(MatrixType* type, uint32_t n);
const char* SdifMatrixTypeGetColumnName(MatrixType* type, uint32_t n);

FrameType* SdifCreateFrameType(SdifSignature signature, FrameType* predefined);
void SdifKillFrameType(void* type);
Component* SdifCreateComponent(SdifSignature matrixSignature, const char* name, uint32_t num);
void SdifKillComponent(void* component);
FrameType* SdifFrameTypePutComponent(FrameType* type, SdifSignature matrixSignature, const char* name);
Component* SdifFrameTypeGetComponent(FrameType* type, const char* name);
Component* SdifFrameTypeGetComponent_MtrxS(FrameType* type, SdifSignature matrixSignature);
Component* SdifFrameTypeGetNthComponent(FrameType* type, uint32_t n);

/** Adds a type, unless the table has a type of the same signature already. The table owns its types. */
void SdifPutMatrixType(HashTable* table, MatrixType* type);
void SdifPutFrameType(HashTable* table, FrameType* type);
MatrixType* SdifGetMatrixType(HashTable* table, SdifSignature signature);
FrameType* SdifGetFrameType(HashTable* table, SdifSignature signature);
int SdifExistUserMatrixType(HashTable* table);
int SdifExistUserFrameType(HashTable* table);

/** Returns the file's own type or, if there is none, a new one that extends the predefined type. Reports an
 *  error when there is neither. */
MatrixType* SdifTestMatrixType(SdifFile* file, SdifSignature signature);
FrameType* SdifTestFrameType(SdifFile* file, SdifSignature signature);
int SdifTestMatrixTypeModifMode(SdifFile* file, MatrixType* type);
int SdifTestFrameTypeModifMode(SdifFile* file, FrameType* type);
ColumnDef* SdifTestColumnDef(SdifFile* file, MatrixType* type, const char* name);
Component* SdifTestComponent(SdifFile* file, FrameType* type, const char* name);

int SdifFAllMatrixTypeToSdifString(SdifFile* file, SdifString* string);
int SdifFAllFrameTypeToSdifString(SdifFile* file, SdifString* string);

void SdifTakeCodedPredefinedTypes(SdifFile* file);
void SdifCreatePredefinedTypes(HashTable* matrixTypes, HashTable* frameTypes);
FrameType* CreateF_1FOB(void);
FrameType* CreateF_1REB(void);
FrameType* CreateF_1NOI(void);

/* ------------------------------------------------------------------------------ name-value tables, stream ids */

NameValue* SdifCreateNameValue(const char* name, const char* value);
void SdifKillNameValue(void* pair);
char* SdifNameValueGetName(NameValue* pair);
char* SdifNameValueGetValue(NameValue* pair);

NameValueTable* SdifCreateNameValueTable(uint32_t streamID, uint32_t hashSize, uint32_t numTable);
void SdifKillNameValueTable(void* table);
/** Adds a name with its value. If the table has the name already, the old value is kept. */
NameValue* SdifNameValueTablePutNV(NameValueTable* table, const char* name, const char* value);
NameValue* SdifNameValueTableGetNV(NameValueTable* table, const char* name);
uint32_t SdifNameValueTableGetNumTable(NameValueTable* table);
uint32_t SdifNameValueTableGetStreamID(NameValueTable* table);
HashTable* SdifNameValueTableGetHashTable(NameValueTable* table);

NameValuesL* SdifCreateNameValuesL(uint32_t hashSize);
void SdifKillNameValuesL(NameValuesL* list);
List* SdifNameValueTableList(NameValuesL* list);
/** Appends a table and makes it the current one. */
NameValuesL* SdifNameValuesLNewTable(NameValuesL* list, uint32_t streamID);
NameValueTable* SdifNameValuesLSetCurrNVT(NameValuesL* list, uint32_t numTable);
void SdifNameValuesLKillCurrNVT(NameValuesL* list);
NameValue* SdifNameValuesLGetCurrNVT(NameValuesL* list, const char* name);
NameValue* SdifNameValuesLGet(NameValuesL* list, const char* name);
NameValue* SdifNameValuesLPutCurrNVT(NameValuesL* list, const char* name, const char* value);
/** As SdifNameValuesLPutCurrNVT, but writes a space in place of every tab and line feed, which would break
 *  the table's text. */
NameValue* SdifNameValuesLPutCurrNVTTranslate(NameValuesL* list, const char* name, const char* value);
char* SdifStringToNV(char* text);
int SdifNameValuesLIsNotEmpty(NameValuesL* list);

StreamID* SdifCreateStreamID(uint32_t numID, const char* source, const char* treeWay);
void SdifKillStreamID(void* entry);
uint32_t SdifStreamIDEntryGetSID(StreamID* entry);
char* SdifStreamIDEntryGetSource(StreamID* entry);
char* SdifStreamIDEntryGetTreeWay(StreamID* entry);
StreamIDTable* SdifCreateStreamIDTable(uint32_t hashSize);
void SdifKillStreamIDTable(StreamIDTable* table);
StreamID* SdifStreamIDTablePutSID(StreamIDTable* table, uint32_t numID, const char* source,
                                  const char* treeWay);
StreamID* SdifStreamIDTableGetSID(StreamIDTable* table, uint32_t numID);
uint32_t SdifStreamIDTableGetNbData(StreamIDTable* table);

/* ---------------------------------------------------------------------------------- hash tables, lists, strings */

HashTable* SdifCreateHashTable(uint32_t hashSize, int indexType, SdifKiller killer);
void SdifMakeEmptyHashTable(HashTable* table);
void SdifKillHashTable(HashTable* table);
uint32_t SdifHashTableGetNbData(HashTable* table);
/** `key` points to the text, of `keyLength` bytes with its zero byte, or to the 32-bit integer. */
HashTable* SdifHashTablePut(HashTable* table, const void* key, uint32_t keyLength, void* data);
HashTable* SdifHashTablePutChar(HashTable* table, const char* key, uint32_t keyLength, void* data);
HashTable* SdifHashTablePutInt4(HashTable* table, uint32_t key, void* data);
void* SdifHashTableSearch(HashTable* table, const void* key, uint32_t keyLength);
void* SdifHashTableSearchChar(HashTable* table, const char* key, uint32_t keyLength);
void* SdifHashTableSearchInt4(HashTable* table, uint32_t key);
uint32_t SdifHashChar(const char* key, uint32_t length, uint32_t hashSize);

HashTableIterator* SdifCreateHashTableIterator(HashTable* table);
void SdifKillHashTableIterator(HashTableIterator* iterator);
int SdifHashTableIteratorInitLoop(HashTableIterator* iterator, HashTable* table);
int SdifHashTableIteratorIsNext(HashTableIterator* iterator);
void* SdifHashTableIteratorGetNext(HashTableIterator* iterator);

List* SdifCreateList(SdifKiller killer);
void SdifMakeEmptyList(List* list);
void SdifKillList(List* list);
List* SdifListPutTail(List* list, void* data);
List* SdifListPutHead(List* list, void* data);
void* SdifListGetHead(List* list);
void* SdifListGetTail(List* list);
void* SdifListGetCurr(List* list);
int SdifListInitLoop(List* list);
int SdifListIsNext(List* list);
void* SdifListGetNext(List* list);
int SdifListIsEmpty(List* list);
uint32_t SdifListGetNbData(List* list);
List* SdifKillListHead(List* list);
List* SdifKillListCurr(List* list);
List* SdifListConcat(List* list, List* other);
ListNode* SdifCreateListNode(ListNode* next, void* data);
ListNode* SdifKillListNode(ListNode* node, SdifKiller killer);

ListNStock* SdifListNodeStock(void);
void SdifInitListNodeStock(uint32_t nodesPerBlock);
void SdifDrainListNodeStock(void);
void SdifInitListNStock(ListNStock* stock, uint32_t nodesPerBlock);
void SdifListNStockMakeEmpty(ListNStock* stock);
ListNode* SdifNewStock(ListNStock* stock);
ListNode* SdifKillListNStock(ListNode* block);
ListNode* SdifGetNewNode(ListNStock* stock);
ListNode* SdifGetNewNodeFromTrash(ListNStock* stock);
ListNode* SdifGetNewNodeFromStock(ListNStock* stock);
void SdifPutNodeInTrash(ListNStock* stock, ListNode* node);

SdifString* SdifStringNew(void);
void SdifStringFree(SdifString* string);
int SdifStringAppend(SdifString* string, const char* text);
int SdifStringGetC(SdifString* string);
int SdifStringUngetC(SdifString* string);
int SdifStringIsEOS(SdifString* string);

/* ---------------------------------------------------------------------------- signatures, data types, small texts */

/** Valid until the eighth further call on the same thread. */
char* SdifSignatureToString(SdifSignature signature);
SdifSignature SdifStringToSignature(const char* text);
SdifSignature _SdifStringToSignature(const char* bytes);
int SdifSignatureCmpNoVersion(SdifSignature a, SdifSignature b);
int SdifDataTypeKnown(uint32_t dataType);
uint32_t SdifSizeofDataType(uint32_t dataType);
/** The bytes that bring a count to a multiple of 8. */
uint32_t SdifPaddingCalculate(size_t bytes);
uint32_t SdifFPaddingCalculate(FILE* stream, size_t bytes);
int SdifFloat8Equ(double a, double b);

SignatureTab* SdifCreateSignatureTab(uint32_t capacity);
void SdifKillSignatureTab(SignatureTab* table);
SignatureTab* SdifReAllocSignatureTab(SignatureTab* table, uint32_t capacity);
SignatureTab* SdifReInitSignatureTab(SignatureTab* table, uint32_t capacity);
SignatureTab* SdifPutInSignatureTab(SignatureTab* table, SdifSignature signature);
SignatureTab* SdifAddToSignatureTab(SignatureTab* table, SdifSignature signature);
SdifSignature SdifIsInSignatureTab(const SignatureTab* table, SdifSignature signature);
int SdifFindInSignatureTab(const SignatureTab* table, SdifSignature signature);
SdifSignature SdifGetFromSignatureTab(const SignatureTab* table, int position);

size_t SdifStrLen(const char* text);
int SdifStrCmp(const char* a, const char* b);
int SdifStrEq(const char* a, const char* b);
int SdifStrNCmp(const char* a, const char* b, size_t n);
char* SdifStrNCpy(char* destination, const char* source, size_t n);
char* SdifCreateStrNCpy(const char* text, size_t n);
void SdifKillStr(char* text);

int SdifSetStdIOBinary(void);
/** Modes 1, 2, 3 as in SdifMode; 4, 5, 6 give the standard input, output and error stream. */
FILE* SdiffBinOpen(const char* name, int mode);
void SdiffBinClose(FILE* stream);

/* ------------------------------------------------------------------------------------------------ text tokens */

/* Every reader returns the character that ended its token, 4 at the end of the input, or -1. */
int SdiffGetSignature(FILE* stream, SdifSignature* signature, size_t* nbCharRead);
int SdiffGetSignaturefromSdifString(SdifString* string, SdifSignature* signature);
int SdiffGetString(FILE* stream, char* buffer, size_t size, size_t* nbCharRead);
int SdiffGetStringUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead, const char* stopChars);
int SdiffGetStringUntilfromSdifString(SdifString* string, char* buffer, size_t size, const char* stopChars);
int SdiffGetWordUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead, const char* stopChars);
int SdiffGetWordUntilfromSdifString(SdifString* string, char* buffer, size_t size, const char* stopChars);
int SdiffGetStringWeakUntil(FILE* stream, char* buffer, size_t size, size_t* nbCharRead,
                            const char* stopChars);
int SdiffGetStringWeakUntilfromSdifString(SdifString* string, char* buffer, size_t size,
                                          const char* stopChars);
int SdifSkipASCIIUntil(FILE* stream, size_t* nbCharRead, const char* stopChars);
int SdifSkipASCIIUntilfromSdifString(SdifString* string, size_t* nbCharRead, const char* stopChars);
int SdifIsAReservedChar(int character);

int SdifTestCharEnd(SdifFile* file, int charRead, int expected, const char* textRead, int hasText,
                    const char* where);
int SdifTestSignature(SdifFile* file, int charRead, SdifSignature signature, const char* where);
/** Reads type declarations into the handle. */
size_t SdifFGetAllTypefromSdifString(SdifFile* file, SdifString* string);

/* Read `n` numbers in text form; return how many there were. */
size_t SdiffScanFloat4(FILE* stream, float* destination, size_t n);
size_t SdiffScanFloat8(FILE* stream, double* destination, size_t n);
size_t SdiffScanInt1(FILE* stream, int8_t* destination, size_t n);
size_t SdiffScanInt2(FILE* stream, int16_t* destination, size_t n);
size_t SdiffScanInt4(FILE* stream, int32_t* destination, size_t n);
size_t SdiffScanUInt1(FILE* stream, uint8_t* destination, size_t n);
size_t SdiffScanUInt2(FILE* stream, uint16_t* destination, size_t n);
size_t SdiffScanUInt4(FILE* stream, uint32_t* destination, size_t n);
size_t SdiffScanChar(FILE* stream, char* destination, size_t n);

/* --------------------------------------------------------------------------------------------- using selections */

int SdifInitSelect(void);
SdifSelection* SdifCreateSelection(void);
int SdifInitSelection(SdifSelection* selection, const char* name, size_t length);
int SdifFreeSelection(SdifSelection* selection);
const char* SdifSelectFindSelection(const char* name);
char* SdifGetFilenameAndSelection(const char* name, SdifSelection* selection);
int SdifReplaceSelection(const char* text, SdifSelection* selection);
int SdifParseSignatureList(List* list, const char* text);
const char* SdifBaseName(const char* path);
void SdifPrintSelection(FILE* stream, SdifSelection* selection, int options);

/* Lists of elements; a signature is an integer here. */
List* SdifSelectAddInt(List* list, uint32_t value);
List* SdifSelectAddSignature(List* list, SdifSignature value);
List* SdifSelectAddReal(List* list, double value);
List* SdifSelectAddString(List* list, const char* value);
List* SdifSelectAddIntRange(List* list, uint32_t value, int kind, uint32_t second);
List* SdifSelectAddSignatureRange(List* list, SdifSignature value, int kind, SdifSignature second);
List* SdifSelectAddRealRange(List* list, double value, int kind, double second);
List* SdifSelectAddStringRange(List* list, const char* value, int kind, const char* second);
List* SdifSelectAppendList(List* target, List* source);
void SdifKillSelectElement(void* element);

uint32_t SdifSelectGetFirstInt(List* list, uint32_t defaultValue);
SdifSignature SdifSelectGetFirstSignature(List* list, SdifSignature defaultValue);
double SdifSelectGetFirstReal(List* list, double defaultValue);
const char* SdifSelectGetFirstString(List* list, const char* defaultValue);
int SdifSelectGetNextIntRange(List* list, SdifSelectElement* range, int asRange);
int SdifSelectGetNextRealRange(List* list, SdifSelectElement* range, int asRange);
SdifSignature SdifSelectGetNextSignature(List* list);
const char* SdifSelectGetNextString(List* list);

/** Builds the mask anew; one that was never built must be zeroed. */
int SdifSelectGetIntMask(List* list, SdifSelectIntMask* mask);
int SdifSelectTestIntMask(const SdifSelectIntMask* mask, uint32_t value);
int SdifSelectTestIntRange(const SdifSelectElement* element, uint32_t value);
int SdifSelectTestRealRange(const SdifSelectElement* element, double value);
int SdifSelectTestInt(List* list, uint32_t value);
int SdifSelectTestSignature(List* list, SdifSignature signature);
int SdifSelectTestReal(List* list, double value);
int SdifSelectTestString(List* list, const char* text);

int SdifFrameIsSelected(FrameHeader* header, SdifSelection* selection);
int SdifMatrixIsSelected(MatrixHeader* header, SdifSelection* selection);
int SdifFCurrFrameIsSelected(SdifFile* file);
int SdifFCurrMatrixIsSelected(SdifFile* file);
int SdifFRowIsSelected(SdifFile* file, uint32_t row);
int SdifFColumnIsSelected(SdifFile* file, uint32_t column);
uint32_t SdifFNumStreamsSelected(SdifFile* file);
uint32_t SdifFNumRowsSelected(SdifFile* file);
uint32_t SdifFNumColumnsSelected(SdifFile* file);

#ifdef __cplusplus
}
#endif

#endif
