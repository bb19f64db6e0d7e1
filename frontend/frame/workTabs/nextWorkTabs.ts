export const MAX_WORK_TABS = 5;

/**
 * The open pages after somebody went to `current` from `before`: an open page is switched to, a new tab comes last,
 * and anything else takes the place of the page before. Null when there is no room for another tab.
 */
export function nextWorkTabs(
  open: readonly string[],
  current: string,
  before: string,
  openNew: boolean,
): readonly string[] | null {
  if (open.includes(current)) return open;
  if (openNew) return open.length < MAX_WORK_TABS ? [...open, current] : null;
  const place = open.includes(before) ? open.indexOf(before) : open.length - 1;
  return open.with(place, current);
}
