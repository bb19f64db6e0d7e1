import { expiryDate, isSameExpiry } from "../../day/expiry";
import { isMadeOf, showsNoYear } from "../../import/madeOf";
import { normalizeSearch } from "../../searchText";
import { isMeasured, isSameSize, plainOption, plainSize } from "../sizes";

/** Whether what a cell says fits what is stored. */
export type Fits = (cell: string) => (stored: string) => boolean;

export const isSame: Fits = (cell) => (stored) => normalizeSearch(cell) === normalizeSearch(stored);
export const isMade: Fits = (cell) => (stored) =>
  isSame(cell)(stored) || isSameSize(cell, stored) || isMadeOf(cell, stored.trim());
/** An empty cell leaves it open, and a day of any year. */
export const isOpen: Fits = (cell) => (stored) => !cell || showsNoYear(cell) || isMade(cell)(stored);

/** As it holds for a field: an expiry is its last day, however it is written. Of a month, spreadsheet programs make its first. */
export const fitsIn =
  (field: string, fits: Fits): Fits =>
  (cell) =>
  (stored) => {
    if (!field.endsWith("expiry_date") || !expiryDate(cell)) return fits(cell)(stored);
    return isSameExpiry(cell, stored) || (/-\d\d-01/.test(cell) && fits(cell)(stored));
  };

/** As it holds for a size, whose unit can stand beside it: "50" of what has the unit Kg is "50 kg", and "50" of what has ML isn't. */
export const fitsSize =
  (field: string, fits: Fits, { unit, ofStored }: { unit: string | undefined; ofStored: string | undefined }): Fits =>
  (cell) =>
  (stored) => {
    const [said, known] = [plainOption(field, cell, unit || ofStored), plainOption(field, stored, ofStored)];
    if (said !== known && [said, known].every((size) => isMeasured(plainSize(size)))) return false;
    return fits(cell)(stored) || (fits !== isSame && said === known);
  };
