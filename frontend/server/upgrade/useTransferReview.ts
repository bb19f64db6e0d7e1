import { useState } from "react";
import type { AccountTransfer, UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { shopChannel } from "../panel/shopChannel";
import type { Panel } from "../panel/usePanel";

/** Whom somebody has chosen to bring across, and what of it was looked through. */
export function useTransferReview(panel: Panel<UpgradeView>) {
  const [accounts, setAccounts] = useState<AccountTransfer[]>([]);
  const [permissions, setPermissions] = useState<UpgradeView["permissions"]>();
  const [settings, setSettings] = useState<UpgradeView["settings"]>();
  const [isReviewed, setReviewed] = useState(false);

  /** What was looked through was another selection: it has to be looked through again. */
  const select = (next: AccountTransfer[]) => {
    setAccounts(next);
    setReviewed(false);
    setPermissions(undefined);
  };
  return {
    accounts,
    permissions,
    settings,
    isReviewed,
    setReviewed,
    select,
    async review() {
      const request = { op: "permissions", accounts } as const;
      const shown = await panel.act("permissions", () => shopChannel().upgrade(request));
      if (!shown) return;
      setPermissions(shown.permissions);
      setSettings(shown.settings);
    },
    async transfer() {
      const request = { op: "transfer", accounts } as const;
      if (await panel.act("transfer", () => shopChannel().upgrade(request))) select([]);
    },
  };
}

export type TransferReviewWork = ReturnType<typeof useTransferReview>;
