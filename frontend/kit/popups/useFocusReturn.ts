import { useCallback, useState } from "react";

/**
 * For something that opens over the page: answers what gives the focus back to where it was before. When that is gone,
 * since its record was deleted, the same button of the next record gets it, else the first field of the page, as also
 * when it is disabled by now. Nothing happens when somebody else has taken the focus since.
 */
export function useFocusReturn(): (closing?: Event) => void {
  const [goBack] = useState(() => wayBack(document.activeElement));
  return useCallback(
    (closing) => {
      closing?.preventDefault();
      if (document.activeElement === document.body) goBack();
    },
    [goBack],
  );
}

const controlsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>("button, a, input, select")];

function wayBack(before: Element | null): () => void {
  const row = before?.closest<HTMLElement>("[data-row]");
  const list = row?.closest("table");
  const page = before?.closest(".page");
  const place = row ? controlsOf(row).indexOf(before as HTMLElement) : -1;

  const neighbour = () => {
    const rows = [...(list?.querySelectorAll<HTMLElement>("[data-row]") ?? [])];
    const next = rows.find((each) => Number(each.dataset.row) >= Number(row?.dataset.row)) ?? rows.at(-1);
    return next && (controlsOf(next)[place] ?? next);
  };
  return () => {
    const places = [before, neighbour(), page?.querySelector("input")];
    const target = places.find((place) => place?.isConnected && !place.matches(":disabled"));
    if (target instanceof HTMLElement) target.focus();
  };
}
