/*
 * Offers one big button that opens the file dialog and also accepts a dropped file. Both ways end
 * in the wizard's take, and the wizard's isReading and error then show below how it goes. The kind
 * of import chosen before decides the texts and which file types the dialog offers.
 */
import { TriangleAlert, Upload } from "lucide-react";
import { type DragEvent, useRef, useState } from "react";
import { Button, Card, CardFooter, FileField, Spinner } from "../../kit";
import type { ImportWizard } from "./useImportWizard";

/** Takes the file, from the disk or dropped. */
export function UploadStep({ wizard }: { wizard: ImportWizard }) {
  const { module, isAllData, isReading, error, take, goTo } = wizard;
  const [isDragging, setDragging] = useState(false);
  // The big button clicks this field, so that the dialog opens from the whole drop zone.
  const input = useRef<HTMLInputElement>(null);

  const drop = (event: DragEvent) => {
    // Without this the browser would handle the dropped file itself, for example by opening it in
    // place of the page.
    event.preventDefault();
    setDragging(false);
    // Of several dropped files the first one counts. Dragged text holds no file, and then nothing
    // is taken.
    const [file] = event.dataTransfer.files;
    if (file) void take(file);
  };
  return (
    <Card
      title="Upload a file"
      subtitle={
        isAllData ? "Upload a full backup JSON file to import all modules at once" : `Importing into: ${module}`
      }
    >
      <button
        type="button"
        data-dragging={isDragging || undefined}
        onClick={() => input.current?.click()}
        onDragOver={(event) => {
          // The browser allows a drop only where dragover is cancelled.
          event.preventDefault();
          setDragging(true);
        }}
        onDragLeave={() => setDragging(false)}
        onDrop={drop}
        className="drop-zone"
      >
        <Upload size={28} className="mb-1 text-accent" aria-hidden />
        <span className="font-strong">{isDragging ? "Drop to import" : "Drag & drop or click to browse"}</span>
        <span className="text-sm text-muted">
          {isAllData ? "JSON backup file (.json) only" : "Excel (.xlsx, .xls), CSV (.csv) or JSON (.json) files"}
        </span>
      </button>
      <FileField
        ref={input}
        accept={isAllData ? ".json" : ".xlsx,.xls,.csv,.json"}
        onChoose={(file) => file && void take(file)}
      />
      <div className="my-2.5 min-h-8">
        {isReading && <Spinner label="Reading the file…" />}
        {error && (
          <p role="alert" className="flex items-center gap-2 rounded-lg bg-bad-soft px-3 py-2 text-bad">
            <TriangleAlert size={16} className="flex-none" aria-hidden />
            {error}
          </p>
        )}
      </div>
      <CardFooter>
        <Button onClick={() => goTo(1)}>← Back</Button>
      </CardFooter>
    </Card>
  );
}
