export { ShopDatabaseBackup } from "./copies/ShopDatabaseBackup";
export { useFormerCounter } from "./lost/useFormerCounter";
export { PcRoleChooser } from "./PcRoleChooser";
export { CounterFirstRun } from "./pairing/CounterFirstRun";
export { ShopServerPanels } from "./ShopServerPanels";
