import { validBusinessDate } from "../../../shared/day/businessDay";
import { formatDate } from "../../core/text/format";

/** What nobody knows or has entered. */
export const orDash = (text: string): string => text || "—";

/** Some goods bear no more than a month. */
export const expiryDay = (expiry: string): string => (validBusinessDate(expiry) ? formatDate(expiry) : orDash(expiry));
