/*
 * Shows who is signed in and, every five seconds, how far the sales of this counter have reached
 * the shop server. The upload line appears only while the sync state says that it is active.
 */
import { CloudUpload } from "lucide-react";
import { useState } from "react";
import type { CounterSyncState } from "../../../shared/bridge/counterChannel";
import { useAuth } from "../../core/auth";
import { useEvery } from "../../core/useEvery";
import { FormSection } from "../../kit";
import { dataOf, shopChannel } from "../panel/shopChannel";

const LOOK_EVERY_MS = 5_000;

/** Who is signed in on this counter, and what of its sales the shop server doesn't have yet. */
export function CounterSession() {
  const { user, isShared } = useAuth();
  const [sync, setSync] = useState<CounterSyncState>();
  // A failed look gives undefined, which is skipped: the last known numbers stay on screen until a
  // later look succeeds.
  useEvery(
    LOOK_EVERY_MS,
    () => dataOf(shopChannel().syncStatus()).catch(() => undefined),
    (state) => state && setSync(state),
  );
  return (
    <FormSection icon={CloudUpload} title="Shop server connection">
      <p>
        {isShared
          ? `Signed in to this counter as ${user?.name}.`
          : "After pairing, sign out and use your shop account on the app sign-in screen."}
      </p>
      {sync?.active && <p className={sync.conflicts > 0 ? "text-warn" : "text-muted"}>{uploadText(sync)}</p>}
    </FormSection>
  );
}

/**
 * With 3 pending and 1 in conflict: "3 sale(s) waiting to be sent to the shop server. 1 sale(s)
 * need the administrator review."
 */
export function uploadText({ pending, conflicts }: CounterSyncState): string {
  const waiting =
    pending > 0 ? `${pending} sale(s) waiting to be sent to the shop server.` : "All sales sent to the shop server.";
  return conflicts > 0 ? `${waiting} ${conflicts} sale(s) need the administrator review.` : waiting;
}
