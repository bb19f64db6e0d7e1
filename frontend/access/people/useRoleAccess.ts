import { useCallback } from "react";
import {
  FEATURE_GROUPS,
  featureKey,
  type Grants,
  PERMISSION_LABELS,
  type RoleAccess,
  roleAccess,
} from "../../../shared/people/roles";
import { readForDrawing } from "../../core/store/storeClient";
import { useStored } from "../../core/store/useStored";

/** What a role may do, as it is now; without a role nothing. */
export function useRoleAccess(role: string | null | undefined): RoleAccess {
  return useStored(useCallback(() => roleAccess(role, (key) => readForDrawing(key)?.text ?? null), [role]));
}

/** Everything that a role may do on one screen, allowed or not. */
export function screenRights(screen: string, isAllowed: boolean): Partial<Record<keyof RoleAccess, Grants>> {
  const all = (names: string[]): Grants => Object.fromEntries(names.map((name) => [name, isAllowed]));
  if (screen === "POS Sales") return { pos: all(PERMISSION_LABELS.map(({ name }) => name)) };
  const actions = FEATURE_GROUPS.find((group) => group.page === screen)?.actions ?? [];
  return { features: all(actions.map(({ action }) => featureKey(screen, action))) };
}
