import { useMemo } from "react";
import {
  defaultAccess,
  type EditableRole,
  FEATURE_GROUPS,
  featureKey,
  type Grants,
  isEditableRole,
  PERMISSION_LABELS,
  type RoleAccess,
  roleAccess,
  roleKeys,
  storedGrants,
} from "../../shared/roles";
import { withSerializedDataWrite } from "../core/rowPatches";
import { getItemAsync, setItemAsync, setManyItemsAsync } from "../core/storeClient";
import { useStoredTexts } from "./useStoredTexts";

/** What a role may do, as it is now; without a role nothing. */
export function useRoleAccess(role: string | null | undefined): RoleAccess {
  const texts = useStoredTexts(isEditableRole(role) ? Object.values(roleKeys(role)) : []);
  return useMemo(() => roleAccess(role, (key) => texts[key] ?? null), [role, texts]);
}

/** Reads and writes a map in one turn of the write queue: switches flipped in quick succession all land. */
export function setRoleGrants(role: EditableRole, map: keyof RoleAccess, changes: Grants): Promise<void> {
  const key = roleKeys(role)[map];
  return withSerializedDataWrite(async () => {
    const stored = storedGrants(await getItemAsync(key), defaultAccess(role)[map]);
    await setItemAsync(key, JSON.stringify({ ...stored, ...changes }));
  });
}

/** Switches everything that a role may do on one screen. */
export function setRoleScreenActions(role: EditableRole, screen: string, enabled: boolean): Promise<void> {
  const all = (names: string[]): Grants => Object.fromEntries(names.map((name) => [name, enabled]));
  if (screen === "POS Sales") return setRoleGrants(role, "pos", all(PERMISSION_LABELS.map(({ name }) => name)));
  const actions = FEATURE_GROUPS.find((group) => group.page === screen)?.actions ?? [];
  return setRoleGrants(role, "features", all(actions.map(({ action }) => featureKey(screen, action))));
}

export function resetRolePermissions(role: EditableRole): Promise<void> {
  const keys = roleKeys(role);
  const defaults = defaultAccess(role);
  return withSerializedDataWrite(() =>
    setManyItemsAsync({
      [keys.features]: JSON.stringify(defaults.features),
      [keys.pos]: JSON.stringify(defaults.pos),
      [keys.pages]: JSON.stringify(defaults.pages),
    }),
  );
}
