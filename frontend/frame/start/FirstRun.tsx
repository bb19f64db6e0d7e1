import { useState } from "react";
import type { PcRole } from "../../../shared/bridge/shopPcMethods";
import { hasHost } from "../../core/bridge";
import { CounterFirstRun, PcRoleChooser, useFormerCounter } from "../../server";
import { SetupWizard } from "../../setup";

export interface FirstRunProps {
  /** How this PC is used, where somebody has chosen that at an earlier start. */
  knownRole: PcRole | undefined;
  /** The shop stands, and its administrator is signed in. */
  onComplete(): void;
  /** This PC is a counter of a shop that stands elsewhere. */
  onPaired(): void;
}

/** What a PC asks before it has a shop: how it is used, and then about the shop. */
export function FirstRun({ knownRole, onComplete, onPaired }: FirstRunProps) {
  const [role, setRole] = useState(knownRole);
  const former = useFormerCounter();
  if (former === undefined) return null;
  if (!role) return <PcRoleChooser former={former} onChosen={setRole} />;
  const changeRole = () => setRole(undefined);
  if (role === "counter") return <CounterFirstRun onPaired={onPaired} onChangeRole={changeRole} />;
  const complete = () => {
    // Its shop is still to come in there.
    if (former && role === "server") history.replaceState(null, "", "/settings?tab=system");
    onComplete();
  };
  return (
    <SetupWizard onComplete={complete} profile={former?.profile} onChangeRole={hasHost() ? changeRole : undefined} />
  );
}
