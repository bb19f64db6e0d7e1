import { ChartColumn, type LucideIcon, Shield, User, Zap } from "lucide-react";
import type { CounterStatus } from "../../../shared/bridge/counterChannel";
import { roleOf } from "../../../shared/people/accounts";
import type { Role, UserAccount } from "../../../shared/records/account";
import type { Tone } from "../../kit";

export interface LoginRole {
  key: Role;
  label: string;
  desc: string;
  icon: LucideIcon;
  /** The colour of its icon's tile. */
  tone: Tone;
}

const ALL_ROLES: readonly LoginRole[] = [
  { key: "admin", label: "Administrator", desc: "Full system access & settings", icon: Shield, tone: "blue" },
  { key: "manager", label: "Manager", desc: "Store management & reports", icon: ChartColumn, tone: "violet" },
  { key: "cashier", label: "Cashier", desc: "POS & sales operations", icon: Zap, tone: "emerald" },
  { key: "custom", label: "Custom", desc: "Custom role — limited access", icon: User, tone: "orange" },
];

/** The administrator, and every role that somebody can sign in with. */
function getAvailableRoles(users: readonly UserAccount[]): LoginRole[] {
  const staffed = new Set(users.filter((user) => user.status !== "Inactive").map(roleOf));
  return ALL_ROLES.filter(({ key }) => key === "admin" || staffed.has(key));
}

/** A PC of a shop with several counters knows the cashier only, and the administrator where the shop server runs. */
export function offeredRoles(counter: CounterStatus | null, users: readonly UserAccount[]): LoginRole[] {
  if (!counter?.configured) return getAvailableRoles(users);
  return ALL_ROLES.filter(({ key }) => key === "cashier" || (key === "admin" && counter.isServerPc));
}
