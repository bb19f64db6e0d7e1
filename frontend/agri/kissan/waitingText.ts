import { howMany } from "../../core/text/format";

/** How long a bill has waited for the bank. */
export const waitingText = (days: number): string => (days === 0 ? "Today" : howMany(days, "day"));
