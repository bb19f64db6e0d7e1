/*
 * Builds six ruled invoice templates as the module loads: each of the three variants once in
 * English and once in Urdu, without extras.
 */
import type { ReceiptTemplate } from "../receiptTemplate";
import { registerDesign } from "./registerDesign";

export const registerTemplates: readonly ReceiptTemplate[] = [
  registerDesign("register", "Classic Register", "register"),
  registerDesign("wholesale", "Wholesale Invoice", "wholesale"),
  registerDesign("trade", "Trade Statement", "trade"),
  registerDesign("urdu-register", "Urdu Register", "register", true),
  registerDesign("urdu-wholesale", "Urdu Wholesale", "wholesale", true),
  registerDesign("urdu-trade", "Urdu Trade", "trade", true),
];
