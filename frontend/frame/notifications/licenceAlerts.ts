import type { AgriLicence } from "../../core/settings";
import type { LicenceAlert } from "./buildNotifications";

const DAY_MS = 86_400_000;

/** The licences that have expired or soon will, the most urgent first. Days are texts such as "2026-03-14". */
export function licenceAlerts(licences: readonly AgriLicence[], today: string, days = 30): LicenceAlert[] {
  return licences
    .filter(({ expiry }) => expiry)
    .map((licence) => ({ ...licence, daysLeft: Math.round((Date.parse(licence.expiry) - Date.parse(today)) / DAY_MS) }))
    .filter(({ daysLeft }) => daysLeft <= days)
    .sort((a, b) => a.daysLeft - b.daysLeft);
}
