import { useAuth } from "../../core/auth";

/** Whether somebody may change rates: in a shop with several counters, its administrator alone. */
export function useMayEditRates(): boolean {
  const { user, isShared, canFeature } = useAuth();
  return user !== null && canFeature("Products", "edit") && (!isShared || user.role === "admin");
}
