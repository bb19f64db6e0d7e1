import type { ComponentProps } from "react";
import { Button } from "../../kit";
import type { Panel } from "./usePanel";

interface Props extends ComponentProps<typeof Button> {
  panel: Pick<Panel<unknown>, "doing">;
  /** The name under which the panel does what this button asks for. */
  action: string;
}

/** A button of a panel. It turns its wheel while its action is under way, and waits for every other one. */
export function PanelButton({ panel: { doing }, action, disabled, ...button }: Props) {
  const isAtWork = doing === action;
  return <Button {...button} busy={isAtWork} disabled={!isAtWork && (disabled || doing !== undefined)} />;
}
