import { showToast } from "../../core/showToast";
import { soldWhole } from "../../core/text/soldWhole";

/** Says why another quantity comes back than was typed, where that was a part of a piece. */
export function sayWhole({ name, loose }: { name: string; loose: boolean }, counted: number, typed: number): void {
  if (loose || Number.isInteger(typed)) return;
  showToast.info(`${soldWhole(name, counted, typed)} Part of a piece can't come back.`, "sold whole");
}
