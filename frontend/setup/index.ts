/** What other screens use of the setup. */
export { BusinessPhoneInput } from "./fields/BusinessPhoneInput";
export { CURRENCIES } from "./fields/currencies";
export { SetupWizard } from "./SetupWizard";
