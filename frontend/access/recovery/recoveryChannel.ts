import type { RecoveryMethods } from "../../../shared/bridge/recoveryMethods";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";

/** The most characters that a field for a recovery or reset code takes. */
export const MAX_RECOVERY_CODE_INPUT_LENGTH = 300;

export const RECOVERY_FAILED = "Something went wrong. Try again.";

/** Asks the host's recovery channel. What it refuses is said in words for the owner. */
export async function askRecovery<Answer>(
  ask: (channel: RecoveryMethods["adminRecovery"]) => Promise<Answer>,
): Promise<Answer> {
  const channel = window.posDesktop?.adminRecovery;
  if (!channel) throw new Refusal("Available in the desktop app.");
  try {
    return await ask(channel);
  } catch (failure) {
    throw new Refusal(recoveryErrorMessage(failure));
  }
}

/** What to show for a failure of the recovery channel, which names wrong arguments by their fields only. */
function recoveryErrorMessage(error: unknown): string {
  const message = desktopMessage(error, RECOVERY_FAILED);
  const fields = wrongFields(message);
  if (!fields) return message;
  if (fields.includes("code")) {
    return "Paste the complete recovery code or KRC reset code sent by our team, then try again.";
  }
  if (fields.includes("password")) return "Choose a new password of 6 to 200 characters, then try again.";
  return "Check the recovery details and try again.";
}

function wrongFields(message: string): unknown[] | null {
  try {
    const issues: unknown = JSON.parse(message);
    return Array.isArray(issues) ? issues.flatMap((issue) => issue?.path ?? []) : null;
  } catch {
    return null;
  }
}
