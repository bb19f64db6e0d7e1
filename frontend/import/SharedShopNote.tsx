import { Card } from "../kit";

/** A counter holds a copy of the shared shop: what is to come into the shop goes another way, which begins elsewhere. */
export function SharedShopNote({ isServerPc }: { isServerPc: boolean }) {
  return (
    <Card title={isServerPc ? "Files don't go straight into a shared shop" : "Import on the server PC"}>
      <div className="grid gap-2">
        {!isServerPc && (
          <p>This PC is a counter of a shared shop. Only the shop administrator imports, on the server PC:</p>
        )}
        <ul className="grid list-disc gap-1.5 pl-5">
          <li>Products from a spreadsheet: open Products, then Import / Export.</li>
          <li>
            All records of an old shop, into a new and empty one: open Settings → System → Bring existing shop data.
          </li>
        </ul>
      </div>
    </Card>
  );
}
