import { Card } from "../kit";

/** The catalogue of a shop with several PCs is its administrator's. */
export const SharedShopNote = () => (
  <Card title="Import on the server PC">
    <p>This shop has several PCs. Its administrator imports for all of them, on the server PC.</p>
  </Card>
);
