/** What people are told when the drive of a chosen file has been silent for half a minute. */
export const SILENT_SOURCE =
  "The drive of this file does not answer. Check that it is connected, or choose another file.";
