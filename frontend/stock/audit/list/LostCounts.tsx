import { lostCountsText } from "../../../core/shopServer/lostTexts";
import { useStoredState } from "../../../core/store/storedState";
import { Button } from "../../../kit";

const NONE: readonly string[] = [];

/** Counts that were under way when the shop came back from a copy: whoever goes on counting has to know that they are gone. */
export function LostCounts() {
  const [lost, setLost] = useStoredState("mc_lost_counts", NONE);
  if (lost.length === 0) return null;
  return (
    <div role="alert" className="flex items-center gap-3 rounded-lg bg-warn-soft px-3 py-2 text-warn">
      <p className="flex-1 wrap-anywhere">{lostCountsText(lost)}</p>
      <Button size="sm" onClick={() => setLost(NONE)}>
        OK
      </Button>
    </div>
  );
}
