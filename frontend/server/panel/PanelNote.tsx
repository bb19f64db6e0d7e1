import { ErrorLine, Spinner } from "../../kit";
import type { Panel } from "./usePanel";

/** The line at the end of a panel: what it waits for, what went wrong, or how the last action ended. */
export function PanelNote({
  panel,
  waiting,
}: {
  panel: Pick<Panel<unknown>, "doing" | "error" | "said">;
  waiting: string;
}) {
  const { doing, error, said } = panel;
  if (doing) return <Spinner label={waiting} />;
  // A long panel ends below the window, and the button that was pressed may stand at its top.
  if (error) {
    return (
      <div className="sticky bottom-0 -my-2 bg-card py-2">
        <ErrorLine>{error}</ErrorLine>
      </div>
    );
  }
  return (
    <p role="status" className="rounded-lg bg-soft px-3 py-2 empty:hidden">
      {said}
    </p>
  );
}
