/*
 * Keeps the text being typed apart from the batch that was asked for, so a search starts on submit
 * and not with each letter. The result is keyed by batch, so another batch starts it afresh.
 */
import { Search } from "lucide-react";
import { useState } from "react";
import { Button, Card, TextField } from "../../kit";
import { BatchTraceResult } from "./BatchTraceResult";

/** Asks for a batch, whose way through the shop is then shown. */
export function BatchTraceSearch() {
  const [typed, setTyped] = useState("");
  const [batch, setBatch] = useState("");
  return (
    <div className="list-room flex-1">
      <Card>
        <form
          className="flex items-end gap-2.5"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            // Blank input trims to an empty text, which takes the result away.
            setBatch(typed.trim());
          }}
        >
          <div className="w-80">
            <TextField label="Batch / lot no" icon={Search} placeholder="W-77" value={typed} onChange={setTyped} />
          </div>
          <Button type="submit" variant="main">
            Trace
          </Button>
        </form>
      </Card>
      {batch && <BatchTraceResult key={batch} batch={batch} />}
    </div>
  );
}
