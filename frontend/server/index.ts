export { ShopDatabaseBackup } from "./copies/ShopDatabaseBackup";
export { PcRoleChooser } from "./PcRoleChooser";
export { CounterFirstRun } from "./pairing/CounterFirstRun";
export { ShopServerPanels } from "./ShopServerPanels";
