import { activity } from "./activity";
import { catalogue } from "./catalogue";
import type { Family } from "./family";
import { money } from "./money";
import { parties } from "./parties";
import { people } from "./people";
import { purchases } from "./purchases";
import { returns } from "./returns";
import { sales } from "./sales";
import { stock } from "./stock";

/** Every table of records. */
export const recordTables = {
  ...catalogue.tables,
  ...parties.tables,
  ...purchases.tables,
  ...sales.tables,
  ...returns.tables,
  ...money.tables,
  ...stock.tables,
  ...people.tables,
  ...activity.tables,
};

/** A table by the name under which the store knows it. */
export type Entity = keyof typeof recordTables;

/** What the store knows of each list; one that isn't here is kept as one value, and its changes are not recorded. */
export const lists: Family<Entity>["lists"] = {
  ...catalogue.lists,
  ...parties.lists,
  ...purchases.lists,
  ...sales.lists,
  ...returns.lists,
  ...money.lists,
  ...stock.lists,
  ...people.lists,
  ...activity.lists,
};
