/** What other screens use of the setup. */
export { BusinessPhoneInput } from "./BusinessPhoneInput";
export { backupFolderFor } from "./backupFolder";
export { CURRENCIES, currencySymbol } from "./currencies";
export { SetupWizard } from "./SetupWizard";
