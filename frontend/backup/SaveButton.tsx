import { Check, Save } from "lucide-react";
import { Button, classes } from "../kit";

interface Props {
  label: string;
  isChanged: boolean;
  /** A moment ago. */
  isSaved: boolean;
  isSaving: boolean;
}

/** Saves one card of several. It shows with the first change, and stays in sight however long the card is. */
export function SaveButton({ label, isChanged, isSaved, isSaving }: Props) {
  return (
    <Button
      type="submit"
      icon={isSaved ? Check : Save}
      busy={isSaving}
      className={classes("sticky bottom-3 z-10 justify-self-end", !isChanged && !isSaved && "invisible")}
    >
      {isSaved ? "Saved!" : label}
    </Button>
  );
}
