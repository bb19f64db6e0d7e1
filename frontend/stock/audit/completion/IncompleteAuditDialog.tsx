import { TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { Button, ConfirmationCard } from "../../../kit";
import type { AuditProgress } from "../counting/countProgress";

interface Props {
  progress: AuditProgress;
  onCancel(): void;
  onContinue(): void;
}

/** Asks whether what is counted so far is to be enough. */
export function IncompleteAuditDialog({ progress: { uncounted, partly }, onCancel, onContinue }: Props) {
  const cancel = useRef<HTMLButtonElement>(null);
  const half = partly > 0 ? `, including ${partly} counted in only one place` : "";
  return (
    <ConfirmationCard
      title="Audit Incomplete"
      description={`${uncounted} product(s) not yet counted${half}. Complete the audit anyway? Uncounted products will be left as-is.`}
      icon={TriangleAlert}
      focusRef={cancel}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={cancel} onClick={onCancel}>
            Cancel
          </Button>
          <Button variant="main" onClick={onContinue}>
            Complete Anyway
          </Button>
        </>
      }
    />
  );
}
