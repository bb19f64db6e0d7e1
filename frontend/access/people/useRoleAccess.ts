import { useCallback } from "react";
import { wholeValue } from "../../../shared/events/writes";
import {
  defaultAccess,
  type EditableRole,
  FEATURE_GROUPS,
  featureKey,
  type Grants,
  PERMISSION_LABELS,
  type RoleAccess,
  roleAccess,
  roleKeys,
} from "../../../shared/people/roles";
import { changeStored } from "../../core/store/changeStored";
import { inTurn } from "../../core/store/performEvent";
import { readForDrawing, setManyItemsAsync } from "../../core/store/storeClient";
import { useStored } from "../../core/store/useStored";

/** What a role may do, as it is now; without a role nothing. */
export function useRoleAccess(role: string | null | undefined): RoleAccess {
  return useStored(useCallback(() => roleAccess(role, (key) => readForDrawing(key)?.text ?? null), [role]));
}

/** Reads and writes a map in one turn of the write queue: switches flipped in quick succession all land. */
export function setRoleGrants(role: EditableRole, map: keyof RoleAccess, changes: Grants): Promise<void> {
  return changeStored(roleKeys(role)[map], {}, (stored) => ({ ...defaultAccess(role)[map], ...stored, ...changes }));
}

/** Switches everything that a role may do on one screen. */
export function setRoleScreenActions(role: EditableRole, screen: string, enabled: boolean): Promise<void> {
  const all = (names: string[]): Grants => Object.fromEntries(names.map((name) => [name, enabled]));
  if (screen === "POS Sales") return setRoleGrants(role, "pos", all(PERMISSION_LABELS.map(({ name }) => name)));
  const actions = FEATURE_GROUPS.find((group) => group.page === screen)?.actions ?? [];
  return setRoleGrants(role, "features", all(actions.map(({ action }) => featureKey(screen, action))));
}

export async function resetRolePermissions(role: EditableRole): Promise<void> {
  const keys = roleKeys(role);
  const defaults = defaultAccess(role);
  await inTurn(() =>
    setManyItemsAsync({
      ...wholeValue(keys.features, defaults.features),
      ...wholeValue(keys.pos, defaults.pos),
      ...wholeValue(keys.pages, defaults.pages),
    }),
  );
}
