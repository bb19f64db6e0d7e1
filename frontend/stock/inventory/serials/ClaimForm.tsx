/*
 * Opens a small form from a sold unit's button and sends what is typed as one warranty claim
 * event. The typed values live with the caller: `ClaimForm` compares them with its own unit to
 * tell whether it is open, and reports each edit through `onType`. `ClaimEntry` is mounted only
 * while the form is open; on submit it checks the fault, performs the event, then gives focus back
 * and closes.
 */
import { X } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { logWarrantyClaim } from "../../../../shared/events/warrantyClaim";
import { momentId } from "../../../../shared/ids";
import type { WarrantyClaim } from "../../../../shared/records/stock";
import { useAuth } from "../../../core/auth";
import { showToast } from "../../../core/showToast";
import { performEvent } from "../../../core/store/performEvent";
import { Button, FloatingPanel, IconButton, IconInput, IconSelect, useAction, usePressBeside } from "../../../kit";

/**
 * `satisfies` makes the compiler reject a text that `WarrantyClaim` doesn't allow, while `as
 * const` keeps the exact texts.
 */
const ACTIONS = ["Repair", "Replace", "Sent to service centre"] as const satisfies WarrantyClaim["action"][];

/** What is typed of a claim: it stays when the form goes on to another unit. */
export interface TypedClaim {
  /** The unit on which the form is open. */
  itemId: number | null;
  issue: string;
  action: WarrantyClaim["action"];
}

/**
 * A null `itemId` equals no unit's number, so no form is open at the start.
 */
export const NO_CLAIM: TypedClaim = { itemId: null, issue: "", action: "Repair" };

interface Props {
  itemId: number;
  serial: string;
  /** The bill that the unit was sold with. */
  invoice: string;
  typed: TypedClaim;
  onType(changes: Partial<TypedClaim>): void;
}

/** Logs a warranty claim of a sold unit; its form hangs from the button. */
export function ClaimForm({ itemId, ...claim }: Props) {
  const { serial, typed, onType } = claim;
  const anchor = useRef<HTMLDivElement>(null);
  const isOpen = typed.itemId === itemId;
  const close = () => onType({ itemId: null });
  usePressBeside(anchor, isOpen, close);

  return (
    <div ref={anchor}>
      <Button size="sm" aria-expanded={isOpen} onClick={() => onType({ itemId: isOpen ? null : itemId })}>
        Claim
      </Button>
      {isOpen && (
        <FloatingPanel label={`Warranty claim for ${serial}`} className="w-120 p-2.5" onClose={close}>
          <ClaimEntry {...claim} onLeave={() => anchor.current?.querySelector("button")?.focus()} />
        </FloatingPanel>
      )}
    </div>
  );
}

function ClaimEntry({ serial, invoice, typed, onType, onLeave }: Omit<Props, "itemId"> & { onLeave(): void }) {
  const { user } = useAuth();
  const { busy, run } = useAction("The claim could not be saved.", showToast.error);
  // Made once per opening: a second try after a failed save sends the same id, and reopening the
  // form makes a new one.
  const [id] = useState(() => momentId("WC-", Date.now()));

  const save = (event: FormEvent) => {
    event.preventDefault();
    // " dead " is saved as "dead"; blanks alone become "" and stop below, before anything is sent.
    const issue = typed.issue.trim();
    if (!issue) return showToast.error("Describe the fault");
    void run(async () => {
      const { action } = typed;
      // If this rejects, the lines below are skipped, so the form stays open with its text. `||`
      // also turns an empty user name into "Unknown".
      await performEvent(logWarrantyClaim, { id, serial, issue, action, user: user?.name || "Unknown", invoice });
      showToast.success("Warranty claim logged");
      // Focus moves before the form closes, since closing removes the element that holds it.
      onLeave();
      // `action` is left out, so the next claim starts with the action of this one.
      onType({ itemId: null, issue: "" });
    });
  };
  return (
    <form onSubmit={save} className="flex items-center gap-2">
      <IconInput
        autoFocus
        aria-label="Fault"
        placeholder="Fault (e.g. screen not working)"
        value={typed.issue}
        onChange={(event) => onType({ issue: event.currentTarget.value })}
      />
      <div className="w-36">
        <IconSelect
          aria-label="Action"
          value={typed.action}
          onChange={(event) => onType({ action: event.currentTarget.value as TypedClaim["action"] })}
        >
          {ACTIONS.map((action) => (
            <option key={action}>{action}</option>
          ))}
        </IconSelect>
      </div>
      <Button type="submit" variant="main" busy={busy}>
        Log
      </Button>
      <IconButton
        icon={X}
        label="Close"
        onClick={() => {
          onLeave();
          onType({ itemId: null });
        }}
      />
    </form>
  );
}
