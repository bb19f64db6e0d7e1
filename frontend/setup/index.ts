/** What other screens use of the setup. */
export { CURRENCIES } from "./fields/currencies";
export { SetupWizard } from "./SetupWizard";
