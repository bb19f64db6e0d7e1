import type { ComponentProps } from "react";
import { PausedFields } from "../../kit";
import { PanelButton } from "./PanelButton";

interface Props extends Omit<ComponentProps<typeof PanelButton>, "type" | "onClick"> {
  /** What the button at the end of the fields says. */
  send: string;
  onSend(): void;
}

/** One line of a panel: fields, and the button that sends them. The Enter key presses it, where it can be pressed. */
export function PanelForm({ panel, send, onSend, children, ...button }: Props) {
  return (
    <form
      className="flex flex-wrap items-end gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        onSend();
      }}
    >
      <PausedFields disabled={panel.doing !== undefined} className="contents *:max-w-95 *:min-w-48 *:flex-1">
        {children}
      </PausedFields>
      <PanelButton panel={panel} type="submit" className="min-h-9.5" {...button}>
        {send}
      </PanelButton>
    </form>
  );
}
