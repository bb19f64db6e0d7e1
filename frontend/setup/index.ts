/** What other screens use of the setup. */
export { BusinessPhoneInput } from "./BusinessPhoneInput";
export { CURRENCIES } from "./currencies";
export { SetupWizard } from "./SetupWizard";
