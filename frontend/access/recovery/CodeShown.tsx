/*
 * Shows a recovery code with a button that copies it and says "Copied" for a moment.
 */
import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { Button } from "../../kit";

const COPIED_SHOWN_MS = 2_000;

/** A new recovery code, to be written down. */
export function CodeShown({ code }: { code: string }) {
  const [isCopied, setCopied] = useState(false);
  // Goes back to "Copy" after 2 seconds. The cleanup stops the timer if the code is closed
  // earlier.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  // A refused clipboard leaves the label at "Copy"; the text can still be selected by hand.
  const copy = () =>
    navigator.clipboard.writeText(code).then(
      () => setCopied(true),
      () => undefined,
    );
  return (
    <div className="grid justify-items-center gap-2.5 rounded-lg bg-soft p-3">
      <p className="font-mono text-xl font-bold break-all select-all">{code}</p>
      <Button autoFocus size="sm" icon={isCopied ? Check : Copy} onClick={copy}>
        {isCopied ? "Copied" : "Copy"}
      </Button>
    </div>
  );
}
