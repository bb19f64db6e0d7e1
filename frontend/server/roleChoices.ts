/*
 * Lists the roles a PC can take in a shop as plain data: the role's value with the icons and texts
 * that describe it. A screen can draw its choices from the list alone and hand back the `role` of
 * the one picked. The icons are components, not drawn elements, so their size and style are left
 * to whoever renders them.
 */
import {
  ArchiveRestore,
  Database,
  type LucideIcon,
  Monitor,
  MonitorSmartphone,
  Package,
  Power,
  Receipt,
  Server,
  Settings,
  ShieldCheck,
  WifiOff,
} from "lucide-react";
import type { PcRole } from "../../shared/bridge/shopPcMethods";

/**
 * The type rejects an unknown `role`, but since the choices form a list, a `PcRole` without an
 * entry raises no type error. `fits` says in one line whom the role suits.
 */
export interface RoleChoice {
  role: PcRole;
  icon: LucideIcon;
  title: string;
  fits: { icon: LucideIcon; text: string };
  points: readonly { icon: LucideIcon; text: string }[];
}

/** What a PC can be in a shop, in the order in which it is offered. */
export const ROLE_CHOICES: readonly RoleChoice[] = [
  {
    role: "single",
    icon: Monitor,
    title: "Single PC",
    fits: { icon: Monitor, text: "Only 1 billing computer" },
    points: [
      { icon: Receipt, text: "Billing, products, stock and reports on one PC" },
      { icon: WifiOff, text: "No shop network needed" },
      { icon: ArchiveRestore, text: "Move a backup to a Main Server setup later" },
    ],
  },
  {
    role: "server",
    icon: Server,
    title: "Main Server + Counter",
    fits: { icon: Server, text: "2 or more billing computers — this is the main one" },
    points: [
      { icon: Receipt, text: "Make bills on this PC too" },
      { icon: Database, text: "Keep products, stock and sales for all counters" },
      { icon: Power, text: "Keep this PC on during shop hours" },
    ],
  },
  {
    role: "counter",
    icon: MonitorSmartphone,
    title: "Additional Counter",
    fits: { icon: MonitorSmartphone, text: "2 or more — the main PC is already set up" },
    points: [
      { icon: Package, text: "Use products and prices from the main PC" },
      { icon: Settings, text: "Connect to the existing shop setup" },
      { icon: ShieldCheck, text: "Get approval from the main PC administrator" },
    ],
  },
];
