import type { UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { roleOf } from "../../../shared/people/accounts";
import { type Grants, type RoleAccess, roleAccess, roleKeys } from "../../../shared/people/roles";
import type { UserAccount } from "../../../shared/records/account";
import type { HostContext } from "../../context";

export type SharedAccess = Required<Pick<UpgradeView, "permissions" | "settings">>;

/** What staff may do once all of them are cashiers: no more than each of them could do before. */
export function sharedAccess({ database }: Pick<HostContext, "database">, staff: readonly UserAccount[]): SharedAccess {
  const roles = staff.length > 0 ? new Set(staff.map(roleOf)) : new Set(["cashier"]);
  const all = [...roles].map((role) => roleAccess(role, (key) => database.get(key)));
  return {
    permissions: grantedToAll(all, "pos"),
    settings: {
      // On the other counters nobody else could close the day.
      cashierSidebar: { ...grantedToAll(all, "pages"), "Day Close": true },
      cashierFeatures: grantedToAll(all, "features"),
    },
  };
}

/** As they are stored for the shop's cashiers. */
export function accessValues({ permissions, settings }: SharedAccess): Record<string, string> {
  const keys = roleKeys("cashier");
  return {
    [keys.pos]: JSON.stringify(permissions),
    [keys.pages]: JSON.stringify(settings.cashierSidebar),
    [keys.features]: JSON.stringify(settings.cashierFeatures),
  };
}

function grantedToAll(all: readonly RoleAccess[], part: keyof RoleAccess): Grants {
  const names = new Set(all.flatMap((access) => Object.keys(access[part])));
  const isGranted = (name: string) => all.every((access) => (access[part] as Grants)[name] === true);
  return Object.fromEntries([...names].map((name) => [name, isGranted(name)]));
}
