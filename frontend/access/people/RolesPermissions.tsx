/*
 * Lets the administrator pick a role from four cards and shows what can be set for it below. The
 * chosen role is the one piece of state: admin leads to a short help text, the others to
 * RolePermissionPanel. That panel is keyed by the role, so picking another card mounts a new one,
 * and its section and screen start afresh.
 */
import { BadgeCheck, Check, type LucideIcon, ShieldCheck, SlidersHorizontal, UserCog } from "lucide-react";
import { useState } from "react";
import type { Role } from "../../../shared/records/account";
import { useAuth } from "../../core/auth";
import { Card, IconTile, type Tone } from "../../kit";
import { RolePermissionPanel } from "./RolePermissionPanel";

interface RoleCard {
  role: Role;
  name: string;
  description: string;
  icon: LucideIcon;
  tone: Tone;
  /** Stands above the role's switches. */
  note?: string;
}

/**
 * The cards appear in this order. Each role value marks the pressed card, finds the note and
 * selects the panel, so a role may stand here just once.
 */
const ROLE_CARDS: readonly RoleCard[] = [
  {
    role: "admin",
    name: "Admin",
    description: "Full access — cannot be modified",
    icon: ShieldCheck,
    tone: "blue",
  },
  {
    role: "manager",
    name: "Manager",
    description: "Supervisor — pages and POS abilities you choose",
    icon: UserCog,
    tone: "violet",
  },
  {
    role: "cashier",
    name: "Cashier",
    description: "Runs sales — limited to POS operations",
    icon: BadgeCheck,
    tone: "emerald",
    note: "Cashier runs the POS counter. Basic sale operations (hold, print, edit cart) are ON by default. Discounts and returns require manager approval.",
  },
  {
    role: "custom",
    name: "Custom",
    description: "Fully customizable role",
    icon: SlidersHorizontal,
    tone: "slate",
    note: "Custom role — turn on exactly what this user needs. Users assigned the Custom role will see only the permissions enabled here.",
  },
];

const UNUSED_ROLE = "Nobody has this role in a shop of several PCs: its people are the administrator and cashiers.";

/** What each role may do, for the administrator. */
export function RolesPermissions() {
  const { isShared } = useAuth();
  // Opens on a role that is in use: a shared shop has no managers, so it starts with the cashier.
  // The value is read on the first render alone; later changes come from the cards.
  const [chosen, choose] = useState<Role>(isShared ? "cashier" : "manager");
  const isUnused = isShared && (chosen === "manager" || chosen === "custom");
  // The notice about an unused role replaces the card's own note. Custom shows its own note on a
  // single PC and UNUSED_ROLE in a shared shop; manager has no note on a single PC, so nothing
  // stands above its switches.
  const note = isUnused ? UNUSED_ROLE : ROLE_CARDS.find(({ role }) => role === chosen)?.note;
  return (
    <div className="grid gap-2.5">
      <Card title="Roles & Permissions" subtitle="Changes save automatically and apply immediately.">
        <div className="grid grid-cols-2 gap-2.5 xl:grid-cols-4">
          {ROLE_CARDS.map(({ role, name, description, icon, tone }) => (
            <button
              key={role}
              type="button"
              aria-pressed={role === chosen}
              onClick={() => choose(role)}
              className="card stat-card stat-filter flex items-start gap-2.5"
            >
              <IconTile Icon={icon} tone={tone} size="sm" />
              <span className="min-w-0">
                <span className="block font-strong">{name}</span>
                <span className="stat-sub block">{description}</span>
              </span>
            </button>
          ))}
        </div>
      </Card>
      {chosen === "admin" ? <AdminRoleHelp /> : <RolePermissionPanel key={chosen} role={chosen} note={note} />}
    </div>
  );
}

/**
 * Each text is also its list key, so no two may be the same.
 */
const POINTS = [
  "To give staff access, select Manager, Cashier or Custom above.",
  "Turn ON only what they need. Changes save automatically.",
  "Keep the Admin password private.",
];

/**
 * Takes the place of the switches for admin, which is therefore never passed to
 * RolePermissionPanel.
 */
function AdminRoleHelp() {
  return (
    <Card title="Admin has all permissions" subtitle="There is nothing to set here.">
      <ul className="grid gap-2">
        {POINTS.map((point) => (
          <li key={point} className="flex items-center gap-2">
            <Check size={16} className="flex-none text-good" aria-hidden />
            {point}
          </li>
        ))}
      </ul>
    </Card>
  );
}
