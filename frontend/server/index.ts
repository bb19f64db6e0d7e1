export { PcRoleChooser } from "./PcRoleChooser";
