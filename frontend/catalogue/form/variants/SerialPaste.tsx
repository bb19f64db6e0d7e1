import { ScanBarcode } from "lucide-react";
import { useRef, useState } from "react";
import { howMany } from "../../../core/text/format";
import { Button } from "../../../kit";
import { parseSerials } from "../../records/serials";
import { isLeaving } from "./isLeaving";

interface Props {
  /** `isLeft`: the cursor is on its way to another place. */
  onAdd(serials: readonly string[], isLeft: boolean): void;
}

/** Takes many serial numbers at once; each becomes a row of its own, also when the panel is just left. */
export function SerialPaste({ onAdd }: Props) {
  const [isOpen, setOpen] = useState(false);
  const [text, setText] = useState("");
  const opener = useRef<HTMLButtonElement>(null);
  const serials = parseSerials(text);

  if (!isOpen) {
    return (
      <Button ref={opener} size="sm" icon={ScanBarcode} onClick={() => setOpen(true)}>
        Add IMEIs / serials
      </Button>
    );
  }
  const add = (isLeft: boolean) => {
    if (serials.length === 0) return;
    onAdd(serials, isLeft);
    setText("");
    setOpen(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only hears when it is left
    <div
      onBlur={(event) => isLeaving(event) && add(true)}
      className="grid w-full max-w-xl gap-2 rounded-lg border border-border p-2.5"
    >
      <p className="text-sm text-muted">
        Scan or paste one IMEI/serial per line. Each unit gets its own row (stock 1), with the spec and price of the
        last row.
      </p>
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the panel was opened to paste into it
        autoFocus
        aria-label="IMEIs / serials"
        rows={4}
        className="control font-mono"
        value={text}
        onChange={(event) => setText(event.currentTarget.value)}
      />
      <div className="flex gap-2">
        <Button size="sm" variant="main" disabled={serials.length === 0} onClick={() => add(false)}>
          {`Add ${howMany(serials.length, "unit")}`}
        </Button>
        <Button size="sm" onClick={() => setOpen(false)}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
