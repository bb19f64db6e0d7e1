import { recordsOf } from "../engine/jsonValues";

/** Gives each record of a list an id of its own: older shops have some without one, or the same one twice. */
export const uniqueIds =
  (prefix: string) =>
  (list: unknown): unknown => {
    if (!Array.isArray(list)) return list;
    const used = new Set<string>();
    return recordsOf(list).map((entry, index) => {
      const base = String(entry.id ?? "") || `${prefix}-OLD-${index + 1}`;
      let id = base;
      for (let copy = 2; used.has(id); copy += 1) id = `${base}-${copy}`;
      used.add(id);
      return id === String(entry.id ?? "") ? entry : { ...entry, id };
    });
  };
