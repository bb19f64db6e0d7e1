import type { KeyboardEvent } from "react";

const CONTROL = ":is(input, select):enabled:not([tabindex='-1'])";

const controlsOf = (area: Element) => [...area.querySelectorAll<HTMLElement>(CONTROL)];

/** Puts the cursor into a row's field of this name, or into its first one. */
export function focusCell(row: Element | null | undefined, name?: string | null): void {
  const named = name ? row?.querySelector<HTMLElement>(`[name="${CSS.escape(name)}"]:enabled`) : undefined;
  const cell = named ?? (row ? controlsOf(row)[0] : undefined);
  cell?.focus({ preventScroll: true });
  if (cell instanceof HTMLInputElement) cell.select();
  cell?.scrollIntoView({ block: "nearest", inline: "nearest" });
}

/**
 * The keys of the variant table: Enter and the arrows go along the column, as scanners and spreadsheets expect,
 * Ctrl+Enter adds a row, and Tab leads from the last field to the save button.
 */
export function pressTableKey(event: KeyboardEvent<HTMLElement>, onAdd: (column: string) => void): void {
  const { target, currentTarget: table, key } = event;
  const isText = target instanceof HTMLInputElement;
  if (!isText && !(target instanceof HTMLSelectElement)) return;
  const isArrow = isText && (key === "ArrowDown" || key === "ArrowUp");
  if (key !== "Tab" && key !== "Enter" && !isArrow) return;
  if (event.altKey || event.shiftKey || event.nativeEvent.isComposing) return;

  const controls = controlsOf(table);
  const next = controls[controls.indexOf(target) + 1] ?? saveButton(table);
  const rows = [...table.querySelectorAll("[data-variant-row]")];
  const place = rows.findIndex((row) => row.contains(target));
  const below = rows[place + 1];

  // Buttons may stand between a field and the next one: elsewhere Tab goes its own way.
  if (key === "Tab" && target !== controls.at(-1)) return;
  event.preventDefault();
  if (key === "Enter" && (event.ctrlKey || event.metaKey)) onAdd(target.name);
  else if (key === "ArrowUp") focusCell(rows[place - 1], target.name);
  else if (key !== "Tab" && below) focusCell(below, target.name);
  else if (!isArrow) next?.focus();
}

/** The main button of the form that an element stands in. */
export function saveButton(inside: Element | null): HTMLElement | null | undefined {
  return inside?.closest("[data-product-form]")?.querySelector<HTMLElement>('[data-shortcut-action="form.save"]');
}
