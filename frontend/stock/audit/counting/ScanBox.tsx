/*
 * Collects what a scanner or a person types and hands it on as one code when Enter is pressed. The
 * text lives only here; the parent gets finished codes and holds the ref to move the focus back.
 */
import { ScanBarcode, X } from "lucide-react";
import { type Ref, useState } from "react";
import { IconButton, SCAN_FIELD, TextField } from "../../../kit";

/** Where a scanner types its codes. */
export function ScanBox({ ref, onScan }: { ref: Ref<HTMLInputElement>; onScan(code: string): void }) {
  const [text, setText] = useState("");
  const take = () => {
    // Blanks around a code are dropped, and a press of Enter on an empty box does nothing.
    const code = text.trim();
    if (!code) return;
    // Emptied before the code is handed on, so the next scan never gets appended to the last one.
    setText("");
    onScan(code);
  };
  return (
    <div className="min-w-72 flex-1">
      <TextField
        ref={ref}
        {...SCAN_FIELD}
        label="Scan barcode"
        hideLabel
        icon={ScanBarcode}
        autoFocus
        placeholder="Scan barcode here and press Enter..."
        value={text}
        onChange={setText}
        onKeyDown={(event) => {
          // Enter that merely confirms a composed character isn't the end of a code.
          if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
          // It must not press on in the quantity that is asked for now.
          event.preventDefault();
          take();
        }}
        end={text && <IconButton icon={X} label="Clear scan" onClick={() => setText("")} />}
      />
    </div>
  );
}
