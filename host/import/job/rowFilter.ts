import { Refusal } from "../../../shared/refusal";
import type { ReadColumn, TableMapping } from "./importProfile";

/**
 * Whether a mapping takes a row, as far as its filter and its list of values say. One that a filter stumbles over is
 * taken: then its fault is named.
 */
export function rowFilter({ filter, where }: TableMapping): (read: ReadColumn) => boolean {
  const wanted = where && new Set(where.in.map(String));
  return (read) => {
    if (filter && !passes(filter, read)) return false;
    return !where || wanted?.has(String(read(where.column) ?? "")) === true;
  };
}

function passes(filter: (read: ReadColumn) => boolean, read: ReadColumn): boolean {
  try {
    return filter(read);
  } catch (error) {
    if (error instanceof Refusal) return true;
    throw error;
  }
}

/** Whether a row is one of those that a mapping leaves alone without a word. */
export const isPassedOver = ({ filterNull }: TableMapping, read: ReadColumn): boolean =>
  filterNull !== undefined && (read(filterNull) ?? "") !== "";
