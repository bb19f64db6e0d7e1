/*
 * Puts a submit button in a card's footer, so the form around it does the saving; while `isSaved`
 * holds, a tick and "Saved!" replace the label.
 */
import { Check, Save } from "lucide-react";
import { Button, CardFooter } from "../kit";

interface Props {
  label: string;
  /** A moment ago. */
  isSaved: boolean;
  isSaving: boolean;
}

/** Saves one card of several. */
export function SaveButton({ label, isSaved, isSaving }: Props) {
  return (
    <CardFooter>
      <Button type="submit" icon={isSaved ? Check : Save} busy={isSaving}>
        {isSaved ? "Saved!" : label}
      </Button>
    </CardFooter>
  );
}
