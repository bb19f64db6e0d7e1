import { defaultAccess, type EditableRole, type Grants, type RoleAccess, roleKeys } from "../people/roles";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { SHOP_SETTINGS, shopSettingsCommand } from "./shopSettings";
import { wholeValue } from "./writes";

type Map = keyof RoleAccess;

interface Request {
  role: EditableRole;
  /** The rights that change, by the map that they stand in; the others stay. */
  rights: Partial<Record<Map, Grants>>;
  /** The maps are meant whole: of what is stored in them nothing stays, such as a settings tab that no default names. */
  isReset?: boolean;
  /** Which state of the shop server's rights was seen; null when it has none, or there is no server. */
  revision: number | null;
}

const MAPS: readonly Map[] = ["pages", "pos", "features"];

/**
 * Changes what a role may do. In a shop with several counters the server keeps the cashiers' rights: those of the sale
 * screen by themselves, the others with the shop's settings, so that one request changes either these or those.
 */
export const changeRoleRights = shopEvent({
  asks({ role }: Request) {
    const { pages, pos, features } = roleKeys(role);
    return { rolePages: pages, rolePos: pos, roleFeatures: features, ...SHOP_SETTINGS };
  },

  plan({ role, rights, isReset }, { rolePages, rolePos, roleFeatures }) {
    const stored = { pages: rolePages, pos: rolePos, features: roleFeatures };
    const sets = MAPS.filter((map) => rights[map]).map((map) => {
      const next = { ...defaultAccess(role)[map], ...(!isReset && stored[map]), ...rights[map] };
      return stableEditJson(next) === stableEditJson(stored[map]) ? {} : wholeValue(roleKeys(role)[map], next);
    });
    return { sets: Object.assign({}, ...sets) as ReturnType<typeof wholeValue>, answer: undefined };
  },

  inShop: {
    command({ rights, isReset, revision }, stored) {
      if (!rights.pos) {
        const changes = { cashierSidebar: rights.pages, cashierFeatures: rights.features };
        const kept = isReset ? { ...stored, pages: undefined, features: undefined } : stored;
        return shopSettingsCommand(changes, kept, revision);
      }
      // What stands here is the server's only once it has some.
      const known = revision === null || isReset ? {} : stored.rolePos;
      const permissions = { ...defaultAccess("cashier").pos, ...known, ...rights.pos };
      return {
        to: "customer",
        request: { op: "submit", action: { kind: "cashierPolicy", expectedRevision: revision, permissions } },
      };
    },
    answer: () => undefined,
  },
});
