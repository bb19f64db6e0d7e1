import { Check, Save } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { Button } from "../kit";

interface Props extends Omit<ComponentProps<typeof Button>, "children"> {
  label?: string;
  /** From `useSavedNote`: the button says so for a moment. */
  isSaved: boolean;
  /** What stands beside the button. */
  children?: ReactNode;
}

/** The end of a settings form, in sight however long the form is. The button submits the form that it stands in. */
export function SaveBar({ label = "Save Changes", isSaved, children, ...button }: Props) {
  return (
    <footer className="card sticky bottom-0 z-10 flex items-center justify-end gap-3 px-3.5 py-2">
      {children}
      <Button type="submit" variant="main" icon={isSaved ? Check : Save} data-shortcut-action="form.save" {...button}>
        {isSaved ? "Saved!" : label}
      </Button>
    </footer>
  );
}
