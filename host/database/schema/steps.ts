import type { Database } from "better-sqlite3";

/**
 * The tables that hold none of the shop's lists, in the order in which the program got them. A step that a shop has
 * taken is never changed: another column is a further step. Shops from before the steps have some of these tables.
 */
const steps: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS fbr_credentials (
    id TEXT PRIMARY KEY,
    binding TEXT NOT NULL,
    encrypted BLOB NOT NULL
  );
  CREATE TABLE IF NOT EXISTS fbr_documents (
    job_key TEXT PRIMARY KEY,
    document_id TEXT NOT NULL,
    kind TEXT NOT NULL,
    queued_at TEXT NOT NULL,
    profile TEXT NOT NULL,
    snapshot TEXT NOT NULL,
    snapshot_hash TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'pending',
    attempts INTEGER NOT NULL DEFAULT 0,
    last_error TEXT NOT NULL,
    invoice_number TEXT,
    verified INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS fbr_documents_queue_idx ON fbr_documents (queued_at, job_key);`,

  "CREATE TABLE IF NOT EXISTS admin_recovery (machine_id TEXT PRIMARY KEY, state TEXT NOT NULL);",

  "CREATE TABLE IF NOT EXISTS activity_reads (id TEXT PRIMARY KEY) WITHOUT ROWID;",

  `CREATE TABLE IF NOT EXISTS report_letters (
    id TEXT PRIMARY KEY,
    report TEXT NOT NULL,
    date TEXT NOT NULL,
    address TEXT NOT NULL,
    subject TEXT NOT NULL,
    text TEXT NOT NULL,
    pdf BLOB,
    made INTEGER NOT NULL,
    state TEXT NOT NULL DEFAULT 'waiting',
    tried INTEGER,
    reason TEXT
  );
  CREATE TABLE IF NOT EXISTS report_password (sender TEXT PRIMARY KEY, encrypted BLOB NOT NULL);`,

  `CREATE TABLE counter_notes (name TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;
  CREATE TABLE counter_queue (
    place INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE,
    item TEXT NOT NULL,
    error TEXT,
    code TEXT
  );
  CREATE TABLE counter_commands (
    method TEXT PRIMARY KEY,
    request_id TEXT NOT NULL,
    command TEXT NOT NULL,
    sent_at INTEGER NOT NULL,
    outcome TEXT
  );
  CREATE TABLE counter_accounts (username TEXT PRIMARY KEY, account TEXT NOT NULL, password_hash TEXT NOT NULL);`,

  `CREATE TABLE staged_changes (
    place INTEGER PRIMARY KEY,
    batch TEXT NOT NULL,
    key TEXT NOT NULL,
    at_front INTEGER NOT NULL,
    size INTEGER NOT NULL,
    records TEXT NOT NULL,
    found TEXT NOT NULL
  );
  CREATE TABLE accepted_batches (batch TEXT PRIMARY KEY, actor TEXT NOT NULL) WITHOUT ROWID;`,

  // Of each method one command can wait. One that was given up had its own id in the method's place.
  `ALTER TABLE counter_commands RENAME TO older_counter_commands;
  CREATE TABLE counter_commands (
    method TEXT NOT NULL,
    request_id TEXT NOT NULL,
    command TEXT NOT NULL,
    sent_at INTEGER NOT NULL,
    outcome TEXT,
    withdrawn INTEGER NOT NULL DEFAULT 0
  );
  CREATE UNIQUE INDEX counter_commands_waiting_idx ON counter_commands (method) WHERE withdrawn = 0;
  INSERT INTO counter_commands
    SELECT command ->> '$.to', request_id, command, sent_at, outcome, method = request_id
    FROM older_counter_commands ORDER BY rowid;
  DROP TABLE older_counter_commands;`,

  `ALTER TABLE report_letters ADD COLUMN postponed INTEGER;
  ALTER TABLE report_letters ADD COLUMN due INTEGER;`,

  "ALTER TABLE accepted_batches ADD COLUMN documents TEXT NOT NULL DEFAULT '[]';",

  // Letters from before don't tell what they have said.
  `ALTER TABLE report_letters ADD COLUMN first TEXT;
  ALTER TABLE report_letters ADD COLUMN total REAL;
  ALTER TABLE report_letters ADD COLUMN profit REAL;`,

  "CREATE INDEX IF NOT EXISTS report_letters_report_idx ON report_letters (report);",
];

/** Takes the steps that this shop still lacks. Its file knows how many it has taken. */
export function takeSteps(connection: Database): void {
  const taken = connection.pragma("user_version", { simple: true }) as number;
  if (taken >= steps.length) return;
  for (const step of steps.slice(taken)) connection.exec(step);
  connection.pragma(`user_version = ${steps.length}`);
}
