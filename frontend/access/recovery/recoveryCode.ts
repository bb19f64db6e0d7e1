import { useEffect, useState } from "react";
import type { RecoveryMethods } from "../../../shared/bridge/recoveryMethods";
import { useAuth } from "../../core/auth";
import { askRecovery } from "./recoveryChannel";

type CodeStatus = Awaited<ReturnType<RecoveryMethods["adminRecovery"]["status"]>>;

/** Raised on the window after every new code. */
const CHANGED_EVENT = "admin-recovery-changed";
export const OPEN_PROMPT_EVENT = "open-recovery-prompt";

/** Asks the administrator again to create a recovery code, if there still is none. */
export function openRecoveryPrompt(): void {
  window.dispatchEvent(new Event(OPEN_PROMPT_EVENT));
}

/** Makes a new code, the only valid one from now on. This is the only time that anybody can read it. */
export async function createRecoveryCode(): Promise<string> {
  const { code } = await askRecovery((channel) => channel.create());
  window.dispatchEvent(new Event(CHANGED_EVENT));
  return code;
}

/** Whether the signed-in administrator has a recovery code. Nothing for everybody else, and until that is known. */
export function useRecoveryCodeStatus(): CodeStatus | null {
  const { user } = useAuth();
  const adminId = user?.role === "admin" ? user.id : null;
  const [status, setStatus] = useState<CodeStatus | null>(null);

  useEffect(() => {
    if (!adminId) return;
    let isCurrent = true;
    const ask = () =>
      void window.posDesktop?.adminRecovery?.status().then(
        (answer) => {
          if (isCurrent) setStatus(answer);
        },
        () => undefined,
      );
    ask();
    window.addEventListener(CHANGED_EVENT, ask);
    window.addEventListener(OPEN_PROMPT_EVENT, ask);
    return () => {
      isCurrent = false;
      window.removeEventListener(CHANGED_EVENT, ask);
      window.removeEventListener(OPEN_PROMPT_EVENT, ask);
    };
  }, [adminId]);

  return adminId ? status : null;
}
