/*
 * Gives an agri shop its return reminder and its licences. Both answers check the stored business
 * type first, so agri settings have no effect in a shop of another type.
 */
import { getBusinessTypeId } from "./businessType";
import { getSetting } from "./values";

export const getAgriSettings = () => getSetting("agri_settings");

const isAgriShop = () => getBusinessTypeId() === "agri";

/** How many days before its expiry an agri shop should return stock to the company; 0 = no reminder. */
export function agriReturnDays(): number {
  return isAgriShop() ? getAgriSettings().returnAlertDays : 0;
}

export interface AgriLicence {
  label: string;
  number: string;
  expiry: string;
}

export function agriLicences(): AgriLicence[] {
  if (!isAgriShop()) return [];
  const settings = getAgriSettings();
  // The three come in this fixed order, whether or not a number has been entered.
  return [
    { label: "Pesticide licence", number: settings.pesticideLicence, expiry: settings.pesticideLicenceExpiry },
    {
      label: "Fertilizer dealer registration",
      number: settings.fertilizerLicence,
      expiry: settings.fertilizerLicenceExpiry,
    },
    { label: "Seed dealer licence", number: settings.seedLicence, expiry: settings.seedLicenceExpiry },
  ];
}
