import { type ColorOption, optionName } from "../../../shared/catalogue/businessTypes";

/** An entry of a shop's option list. */
export type Option = string | ColorOption;

/** An entry by its name, and what takes its place: nothing where it was removed. */
export interface OptionEdit<Entry extends Option> {
  name: string;
  becomes: Entry | null;
}

/** A list after these edits: made to the list as it is stored, so that what others have added to it stays. */
export function editedOptions<Entry extends Option>(
  options: readonly Entry[],
  edits: readonly OptionEdit<Entry>[],
): readonly Entry[] {
  return edits.reduce(
    (list, { name, becomes }) => list.flatMap((option) => (optionName(option) === name ? (becomes ?? []) : option)),
    options,
  );
}

export function hasName(options: readonly Option[], name: string): boolean {
  return options.some((option) => optionName(option).toLowerCase() === name.toLowerCase());
}
