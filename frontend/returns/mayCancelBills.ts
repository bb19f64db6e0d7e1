import type { Auth } from "../core/auth";

/** Whether somebody may take back whole bills of the day, under "Cancel bills". */
export const mayCancelBills = ({ user, posPermissions, canFeature }: Auth): boolean =>
  user?.role === "admin" ||
  (posPermissions.canProcessReturn === true &&
    posPermissions.canCancelOrders === true &&
    canFeature("Orders", "return"));
