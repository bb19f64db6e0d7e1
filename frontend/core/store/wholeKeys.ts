import { type WholeValues, WINDOWED_KEYS } from "../../../shared/events/writes";
import { storedText } from "../../../shared/records/storedText";

/** What is sent to the store. A value that is not given is left out. */
export function wholeTexts(values: WholeValues): Record<string, string> {
  const given = Object.entries(values).filter(([, value]) => value !== undefined);
  const windowed = given.find(([key]) => WINDOWED_KEYS.some((each) => each === key));
  if (windowed) throw new TypeError(`${windowed[0]} can't be written whole: this window holds only its last 90 days.`);
  return Object.fromEntries(given.map(([key, value]) => [key, storedText(key, value)]));
}
