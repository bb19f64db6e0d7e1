import { useState } from "react";
import type { Variant } from "../../../shared/records/product";
import type { PurchaseLine } from "../../../shared/records/purchase";
import { parseSerials, useProducts } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { Button, useAction } from "../../frame/kit";
import { newUnits } from "./receivedUnits";

interface Props {
  line: PurchaseLine;
  onAdded(units: readonly Variant[]): void;
  onCancel(): void;
}

/** Receives units that each have a number of their own. */
export function SerialReceive({ line, onAdded, onCancel }: Props) {
  const { products, variantList, addVariants } = useProducts();
  const { busy, run } = useAction("Serial numbers could not be received.", showToast.error);
  const [text, setText] = useState<string>();
  if (text === undefined) {
    return (
      <Button size="sm" variant="quiet" onClick={() => setText("")}>
        + Receive by IMEI / serial
      </Button>
    );
  }

  const serials = parseSerials(text);
  const count = `${serials.length} ${serials.length === 1 ? "unit" : "units"}`;
  const add = () =>
    run(async () => {
      const source = variantList.find(({ id }) => id === line.productId);
      if (!source || serials.length === 0) return;
      onAdded(await addVariants(source.productId, newUnits(source, products, serials, line.cost)));
      showToast.success(`${count} added to the purchase`);
      setText(undefined);
    });
  return (
    <div className="grid w-full gap-1.5">
      <textarea
        // biome-ignore lint/a11y/noAutofocus: the panel was opened to scan into it
        autoFocus
        rows={3}
        aria-label="IMEI / serial numbers"
        placeholder="Scan or paste one IMEI per line"
        className="control font-mono"
        value={text}
        onChange={(event) => setText(event.currentTarget.value)}
      />
      <div className="flex gap-1.5">
        <Button size="sm" variant="main" busy={busy} disabled={serials.length === 0} onClick={add}>
          {`Add ${count}`}
        </Button>
        <Button
          size="sm"
          onClick={() => {
            setText(undefined);
            onCancel();
          }}
        >
          Cancel
        </Button>
      </div>
    </div>
  );
}
