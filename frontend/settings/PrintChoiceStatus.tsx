/*
 * Shows the chosen design in a coloured box, where `isUnsaved` alone picks the icon, the colours
 * and which of the two texts is read.
 */
import { CircleAlert, CircleCheck } from "lucide-react";
import { classes } from "../kit";

interface Props {
  /** The design. */
  title: string;
  isUnsaved: boolean;
  unsavedText: string;
  savedText: string;
}

/** Which design is chosen, and whether the shop prints with it already. */
export function PrintChoiceStatus({ title, isUnsaved, unsavedText, savedText }: Props) {
  // The capital letter is needed: JSX takes a lower-case name for an HTML tag.
  const Icon = isUnsaved ? CircleAlert : CircleCheck;
  return (
    <div
      role="status"
      className={classes(
        "flex gap-2 rounded-lg px-3 py-2",
        isUnsaved ? "bg-warn-soft text-warn" : "bg-good-soft text-good",
      )}
    >
      <Icon size={16} className="mt-0.5 flex-none" aria-hidden />
      <div className="min-w-0">
        <p className="font-strong wrap-anywhere">{title}</p>
        <p className="text-sm">{isUnsaved ? unsavedText : savedText}</p>
      </div>
    </div>
  );
}
