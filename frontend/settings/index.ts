/** What settings panels of other areas share with those that live here. */
export { useSavedNote } from "./useSavedNote";
