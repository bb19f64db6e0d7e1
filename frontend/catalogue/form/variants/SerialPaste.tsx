import { ScanBarcode } from "lucide-react";
import { useRef, useState } from "react";
import { howMany } from "../../../core/text/format";
import { Button } from "../../../kit";
import { parseSerials } from "../../records/serials";

/** Takes many serial numbers at once; each becomes a row of its own. */
export function SerialPaste({ onAdd }: { onAdd(serials: readonly string[]): void }) {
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
  const add = () => {
    onAdd(serials);
    setText("");
    setOpen(false);
  };
  return (
    <div className="grid w-full max-w-xl gap-2 rounded-lg border border-border p-2.5">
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
        <Button size="sm" variant="main" disabled={serials.length === 0} onClick={add}>
          {`Add ${howMany(serials.length, "unit")}`}
        </Button>
        <Button size="sm" onClick={() => setOpen(false)}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
