/** What other screens use of the backups. */
export { backupAlerts } from "./backupAlerts";
export { BACKUPS_ARE_OFF } from "./rules/backupTexts";
export { importAllData } from "./rules/importAllData";
export { startAnew } from "./rules/startAnew";
export { takeSafetyBackup } from "./rules/takeSafetyBackup";
export { SetupRestore } from "./setup/SetupRestore";
