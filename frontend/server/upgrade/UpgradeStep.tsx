/*
 * Picks the content for steps 1 to 4 of the upgrade and connects its buttons to the shop channel.
 * Step 1 ends by requesting the preview that step 2 reviews, and steps 2 and 3 both use the
 * "commit" operation, for reconciling a transfer and for confirming the switch. It keeps no state
 * itself: the step, the part and the review are handed in, and changes go back through callbacks.
 */
import { SIGN_IN_AS_BEFORE } from "../../../shared/bridge/upgradeOperations";
import { Button } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { shopChannel } from "../panel/shopChannel";
import { ConnectMainPc } from "./ConnectMainPc";
import { TransferReview } from "./TransferReview";
import type { UpgradeProps } from "./UpgradePanel";
import { UpgradeServerSetup } from "./UpgradeServerSetup";
import type { TransferReviewWork } from "./useTransferReview";

interface Props extends UpgradeProps {
  step: number;
  /**
   * Held by the caller, so the chosen staff are still there after going back to the set-up and on
   * again.
   */
  review: TransferReviewWork;
  /** Back from the review to the set-up, or on from it again. */
  goBack(isBack: boolean): void;
  /** Of the last step. */
  part: number;
  showPart(part: number): void;
}

/** The work of the current step: in the wizard, and on the page below once somebody has closed that. */
export function UpgradeStep({ panel, view, step, review, goBack, part, showPart }: Props) {
  const { stage } = view;
  // The operation doubles as the name of the panel action and has to match the `action` of the
  // button that sends it.
  const send = (op: "preview" | "commit") => panel.act(op, () => shopChannel().upgrade({ op }));
  if (step === 1) {
    return (
      <UpgradeServerSetup
        ownerUsername={view.owner ?? view.ownerUsername ?? ""}
        panel={panel}
        onNext={async () => {
          // Takes back an earlier press of "Back" before the preview is requested. Otherwise
          // `stepOf` would still be told that the user went back, even with a new preview at hand.
          goBack(false);
          await send("preview");
        }}
      />
    );
  }
  // Going back is possible in the "setup" stage only. In any other stage a transfer has been
  // attempted, and its outcome has to be settled first, so the reconcile button takes the place of
  // "Back".
  if (step === 2) {
    return (
      <>
        <TransferReview panel={panel} view={view} review={review} />
        {stage === "setup" ? (
          <Button className="justify-self-start" disabled={panel.doing !== undefined} onClick={() => goBack(true)}>
            ← Back
          </Button>
        ) : (
          <>
            <p className="text-warn">
              The last transfer needs reconciliation. Check it first. If it was accepted, the first submitted usernames
              and temporary passwords remain in use. If no transfer was accepted, select the accounts above and retry.
            </p>
            <PanelButton panel={panel} action="commit" className="justify-self-start" onClick={() => send("commit")}>
              Reconcile transfer
            </PanelButton>
          </>
        )}
      </>
    );
  }
  // The button sends the same operation in both cases. Its wording tells a first confirmation, in
  // the "verified" stage, from carrying on with a switch that was already confirmed.
  if (step === 3) {
    return (
      <>
        <p>
          Your data is copied and verified. If you do not want to switch, choose{" "}
          <b>Cancel upgrade and keep using Single PC</b> below and nothing changes.{" "}
          <b>After you confirm the switch, returning to Single PC is not possible.</b>
        </p>
        {view.owner && (
          <p>
            {SIGN_IN_AS_BEFORE} From then on you sign in as <b className="break-all">{view.owner}</b>, with the new
            password of the server administrator. If you don't know it any more, cancel the upgrade and begin again.
          </p>
        )}
        <PanelButton
          panel={panel}
          action="commit"
          variant="main"
          className="justify-self-start"
          onClick={() => send("commit")}
        >
          {stage === "verified" ? "Confirm switch to Server + Main PC" : "Resume confirmed switch"}
        </PanelButton>
      </>
    );
  }
  // Step 0 gives nothing here because the popup draws the backup button itself.
  return step === 4 ? <ConnectMainPc panel={panel} view={view} part={part} show={showPart} /> : null;
}
