import { isMadeOf, showsNoYear } from "../../import/madeOf";
import { normalizeSearch } from "../../searchText";

/** Whether what a cell says fits what is stored. */
export type Fits = (cell: string) => (stored: string) => boolean;

export const isSame: Fits = (cell) => (stored) => normalizeSearch(cell) === normalizeSearch(stored);
export const isMade: Fits = (cell) => (stored) => isSame(cell)(stored) || isMadeOf(cell, stored.trim());
/** An empty cell leaves it open, and a day of any year. */
export const isOpen: Fits = (cell) => (stored) => !cell || showsNoYear(cell) || isMade(cell)(stored);
