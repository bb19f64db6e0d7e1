/*
 * Brings the tables of the shop database up to what this program expects, by running the SQL steps
 * that the database has not recorded yet. The steps are a fixed list in order, and the table
 * schema_steps in the database itself holds the names of those already run. One transaction under
 * the store's lock covers the check of the database, the steps and their records, so a failure
 * leaves the database as it was. ShopStore.open runs it before it loads anything, because loading
 * reads the table records that the first step creates.
 */
import type { ClientBase } from "pg";
import { Refusal } from "../../../shared/refusal";
import { LOCK } from "./storeTurn";

/** Each step only adds: a shop server of an earlier version is brought up to date by the steps that it lacks. */
const STEPS: readonly (readonly [name: string, sql: string])[] = [
  [
    "001 shared records",
    `CREATE TABLE records (
       list text NOT NULL,
       id text NOT NULL,
       -- As a counter stores it. "jsonb" would reorder the fields and refuse some texts.
       data text,
       revision bigint NOT NULL,
       edit_revision integer NOT NULL,
       front boolean NOT NULL,
       counter text NOT NULL,
       party text,
       bill text,
       day text,
       pending boolean NOT NULL,
       history boolean NOT NULL,
       PRIMARY KEY (list, id)
     );
     CREATE INDEX records_feed ON records (history, revision);
     CREATE INDEX records_party ON records (list, party) WHERE party IS NOT NULL;
     CREATE INDEX records_bill ON records (list, bill) WHERE bill IS NOT NULL;
     CREATE INDEX records_day ON records (list, counter, day) WHERE day IS NOT NULL;
     CREATE INDEX records_pending ON records (list, counter) WHERE pending;
     CREATE TABLE requests (
       id text PRIMARY KEY,
       counter text NOT NULL,
       account text NOT NULL,
       made_at timestamptz NOT NULL DEFAULT now(),
       -- Null when the counter gave it up before it came.
       answer text,
       command text
     );
     CREATE TABLE pictures (reference text PRIMARY KEY, data text NOT NULL)`,
  ],
  [
    "002 people and counters",
    `CREATE TABLE counters (
       id text PRIMARY KEY,
       is_server boolean NOT NULL,
       enabled boolean NOT NULL DEFAULT true,
       removed boolean NOT NULL DEFAULT false,
       replacement_pending boolean NOT NULL DEFAULT false,
       created_at timestamptz NOT NULL DEFAULT now()
     );
     CREATE UNIQUE INDEX counters_name ON counters (lower(id));
     -- A PC that works, or worked, as a counter. Its series of invoice numbers is never given again.
     CREATE TABLE registrations (
       series serial UNIQUE,
       id text PRIMARY KEY,
       counter text NOT NULL REFERENCES counters,
       machine_id text NOT NULL,
       secret_hash text NOT NULL,
       active boolean NOT NULL DEFAULT true,
       created_at timestamptz NOT NULL DEFAULT now()
     );
     CREATE UNIQUE INDEX registrations_active ON registrations (counter) WHERE active;
     CREATE TABLE approvals (
       id text PRIMARY KEY,
       counter text NOT NULL REFERENCES counters,
       machine_id text NOT NULL,
       ticket_hash text NOT NULL,
       code text NOT NULL,
       tries integer NOT NULL DEFAULT 0,
       status text NOT NULL DEFAULT 'pending',
       registration text,
       created_at timestamptz NOT NULL DEFAULT now(),
       expires_at timestamptz NOT NULL
     );
     CREATE TABLE accounts (
       id text PRIMARY KEY,
       username text NOT NULL,
       password_hash text NOT NULL,
       is_admin boolean NOT NULL,
       counter text REFERENCES counters,
       enabled boolean NOT NULL DEFAULT true,
       must_change_password boolean NOT NULL,
       removed boolean NOT NULL DEFAULT false,
       created_at timestamptz NOT NULL DEFAULT now()
     );
     CREATE UNIQUE INDEX accounts_name ON accounts (lower(username)) WHERE NOT removed;
     CREATE TABLE sessions (
       token_hash text PRIMARY KEY,
       account text NOT NULL REFERENCES accounts,
       registration text,
       created_at timestamptz NOT NULL DEFAULT now()
     )`,
  ],
  [
    "003 sales to look at",
    `CREATE TABLE reviews (
       invoice text PRIMARY KEY,
       counter text NOT NULL,
       cashier text NOT NULL,
       total_paisa bigint NOT NULL,
       sold_at text NOT NULL,
       anomalies text NOT NULL,
       reviewed boolean NOT NULL DEFAULT false,
       taken_at timestamptz NOT NULL DEFAULT now()
     );
     CREATE INDEX reviews_open ON reviews (taken_at) WHERE NOT reviewed`,
  ],
  [
    "004 activity log",
    `CREATE TABLE activity (
       -- The order in which the entries came.
       number bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
       id text NOT NULL UNIQUE,
       -- The counter has done it by itself, and logged it there.
       done boolean NOT NULL,
       entry text NOT NULL,
       taken_at timestamptz NOT NULL DEFAULT now()
     )`,
  ],
  [
    "005 former server PCs",
    // It hands over more than a counter.
    "ALTER TABLE approvals ADD COLUMN was_server boolean NOT NULL DEFAULT false",
  ],
];

/** Brings the shop database up to date, and answers the names of what was new. */
export async function applySchemaSteps(client: ClientBase): Promise<string[]> {
  const applied: string[] = [];
  await client.query("BEGIN");
  try {
    // The lock lasts until the transaction ends, so it has to come after BEGIN: by itself the
    // statement would let go of it at once. When two starts meet, the second waits here, and then
    // finds the steps that the first has committed.
    await client.query(LOCK);
    const known = await knownSteps(client);
    // The order of the list counts: step 002 creates approvals, and step 005 adds a column to it.
    // A new step belongs at the end, since a database that has the later ones would otherwise run
    // it after them.
    for (const [name, sql] of STEPS) {
      // The name alone tells whether a step was run, so changed SQL under an old name never
      // reaches a database that has it. One that knows 001 to 003 runs 004 and 005, and those two
      // names are the answer; with all five known the answer is empty.
      if (known.has(name)) continue;
      // Most steps hold several statements in one text, which PostgreSQL takes only in a query
      // without values.
      await client.query(sql);
      // Stored in the same transaction as the step's tables, so that neither can be there without
      // the other.
      await client.query("INSERT INTO schema_steps VALUES ($1, now())", [name]);
      applied.push(name);
    }
    await client.query("COMMIT");
    return applied;
  } catch (error) {
    // PostgreSQL takes back created tables and columns too, also schema_steps if it was new. A
    // refusal from knownSteps comes this way as well, and the connection is out of the transaction
    // before the caller releases it.
    await client.query("ROLLBACK");
    throw error;
  }
}

/** The steps that the database has. It may be one that was there before the shop: then it must be the shop's, or empty. */
async function knownSteps(client: ClientBase): Promise<Set<string>> {
  const { rows: tables } = await client.query<{ name: string }>(
    "SELECT table_name AS name FROM information_schema.tables WHERE table_schema = 'public'",
  );
  // A database without tables in the schema "public" counts as empty and is accepted.
  if (tables.length > 0 && !tables.some(({ name }) => name === "schema_steps")) {
    throw new Refusal("This database belongs to another program. Choose another name for the shop's.");
  }
  // Only after the check above, which would otherwise find this table in every database.
  await client.query("CREATE TABLE IF NOT EXISTS schema_steps (name text PRIMARY KEY, applied_at timestamptz)");
  const { rows } = await client.query<{ name: string }>("SELECT name FROM schema_steps");
  // With steps up to 005 here, a stored name that begins with 006 stops the start before any step
  // runs. Renaming a step has the same effect on each database that holds its old name.
  if (rows.some(({ name }) => !STEPS.some(([known]) => known === name))) {
    throw new Refusal("This shop database was made by a newer version of Kavro POS. Update this PC first.");
  }
  return new Set(rows.map(({ name }) => name));
}
