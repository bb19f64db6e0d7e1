import { LOST_ANSWER } from "../../shared/bridge/greeting";

/** What a call is answered when nothing has come from the host. */
export const NO_ANSWER = {
  ok: false,
  error: "The shop does not answer. Close this window and open the shop again.",
  code: LOST_ANSWER,
} as const;
