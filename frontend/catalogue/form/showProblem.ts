import type { FormProblem } from "./formTypes";
import { saveButton } from "./variants/tableKeys";

const FIELD = ":is(input, select, textarea):enabled";

/** Leads to what has to be mended on the form; the keyboard goes on at the save button where nothing is named. */
export function showProblem({ rows = [], field }: FormProblem, form: HTMLElement | null): void {
  const [key] = rows;
  const area = key === undefined ? form : form?.querySelector(`#${CSS.escape(`variant-row-${key}`)}`);
  const named = field && area?.querySelector<HTMLElement>(`[name="${CSS.escape(field)}"]:enabled`);
  const target = named || (key === undefined ? saveButton(form) : area?.querySelector<HTMLElement>(FIELD));
  // While the form is locked, what unlocks it has the keyboard.
  if (!target || target.matches(":disabled")) return;
  target.focus({ preventScroll: true });
  target.scrollIntoView({ behavior: "smooth", block: "center" });
}
