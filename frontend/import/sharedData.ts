/** Why a shop with several counters imports nothing here: its server keeps the records, and this PC a copy of them. */
export const SHARED_DATA = "Shared shop data is never merged into this PC's local copy.";
