/*
 * Shows which counter this PC used to be and where its data is saved, with one button that asks
 * the bridge to make it that counter again. The request goes through useMakingRoom, which may put
 * a question in between, and through useAction, which supplies the busy state and the error line.
 */
import { Undo2 } from "lucide-react";
import type { FormerCounter } from "../../../shared/bridge/lostServerOperations";
import { formatDateTime } from "../../core/text/format";
import { Button, ErrorLine, useAction } from "../../kit";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useMakingRoom } from "../panel/useMakingRoom";

/** On a PC that begins anew in the place of its lost server PC: what waits there, and the way back. */
export function FormerCounterNote({ former, children }: { former: FormerCounter; children?: string }) {
  const { busy, error, run } = useAction("The counter could not be brought back. Try again.");
  const { makingRoom, question } = useMakingRoom();
  const { counterId, backup, savedAt, profile } = former;
  // May call the bridge twice. The first call has no confirmation; if it is refused because bills
  // were made here since, the question shows the reason, and agreeing repeats the call with
  // confirmed set to true.
  const comeBack = () =>
    run(() => dataOf(makingRoom((confirmed) => shopChannel().lostServer({ op: "comeBack", confirmed }))));
  return (
    <section
      aria-label={`This PC was ${counterId}`}
      className="grid gap-2 rounded-lg bg-warn-soft px-3.5 py-3 text-warn"
    >
      <p>
        <strong>
          This PC was “{counterId}” of {profile.biz_name || "the shop"} until {formatDateTime(savedAt)}.
        </strong>{" "}
        {children} All that it had is saved in <span className="wrap-anywhere">{backup}</span>.
      </p>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <p>Does the old server PC answer again?</p>
        <Button icon={Undo2} busy={busy} onClick={comeBack}>
          Bring “{counterId}” back
        </Button>
      </div>
      <ErrorLine>{error}</ErrorLine>
      {question}
    </section>
  );
}
