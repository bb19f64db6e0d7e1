import { randomInt, randomUUID } from "node:crypto";
import type { CashierCounter, PairingRequest, ShopCounter } from "../../../shared/bridge/serverOperations";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { Refusal } from "../../../shared/refusal";
import type { ServerRequests } from "../../../shared/shopServer/operations";
import { nameShop } from "../copies/nameShop";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { hashSecret } from "../people/secrets";

export const MAIN_COUNTER = "Main PC";
export const APPROVAL_LIMIT = 10 * 60_000;
const MOST_TRIES = 5;
const MINUTE = 60_000;
/** Nobody could find the right one in a longer list. */
const MOST_REQUESTS = 20;
/** A PC that asks over and over again, under any name, must neither fill the list nor keep others from asking. */
const MOST_OF_ONE = 5;

/** A PC that works, or has worked, as a counter. */
export interface Registration {
  id: string;
  counter: string;
  isServer: boolean;
  series: number;
  state: "active" | "blocked" | "replaced";
  /** It has kept this shop until it was approved as a counter. */
  wasServer: boolean;
}

interface ApprovalRow {
  id: string;
  counter: string;
  machine_id: string;
  was_server: boolean;
  ticket_hash: string;
  code: string;
  tries: number;
  status: "pending" | "approved" | "rejected";
  registration: string | null;
  created_at: Date;
  expires_at: Date;
}

interface RegistrationRow {
  id: string;
  counter: string;
  series: number;
  secret_hash: string;
  active: boolean;
  is_server: boolean;
  enabled: boolean;
  replacement_pending: boolean;
  was_server: boolean;
}

const REGISTRATIONS = `SELECT registrations.*, is_server, enabled, replacement_pending,
    EXISTS (SELECT 1 FROM approvals WHERE registration = registrations.id AND was_server) AS was_server
  FROM registrations JOIN counters ON counters.id = registrations.counter`;

const ITS_PC = "(SELECT 1 FROM registrations WHERE counter = $1 AND active)";

/** The tills of the shop, the PCs behind them, and those that ask to become one. */
export class ShopCounters {
  readonly #store: ShopStore;
  readonly #clock: () => number;
  readonly #onReplaced: (registrationId: string) => void;
  /** Every request of a counter asks for its registration: by the hash of its secret. */
  readonly #known = new Map<string, Registration>();
  /** From where, and when, the requests came that may still wait for approval. */
  readonly #asked = new Map<string, { from: string; at: number }>();

  constructor(store: ShopStore, clock: () => number, onReplaced: (registrationId: string) => void) {
    this.#store = store;
    this.#clock = clock;
    this.#onReplaced = onReplaced;
  }

  forget(): void {
    this.#known.clear();
  }

  async list(): Promise<ShopCounter[]> {
    const rows = await this.#store.query<{
      id: string;
      is_server: boolean;
      enabled: boolean;
      replacement_pending: boolean;
      machine_id: string | null;
    }>(
      `SELECT counters.*, machine_id FROM counters
       LEFT JOIN registrations ON registrations.counter = counters.id AND active
       WHERE NOT removed ORDER BY is_server DESC, counters.created_at`,
    );
    return rows.map(({ id, machine_id: machineId, ...row }) => ({
      counterId: id,
      name: id,
      isServer: row.is_server,
      registered: machineId !== null,
      ...(machineId !== null && { machineId }),
      enabled: row.enabled,
      replacementPending: row.replacement_pending,
    }));
  }

  async forCashiers(): Promise<CashierCounter[]> {
    return (await this.list()).map(({ counterId, enabled, isServer }) => ({ counterId, enabled, isServer }));
  }

  /** The name is the counter's id for good: bills, cash and people name it. */
  async add(name: string, isServer = false): Promise<void> {
    const id = name.trim().replace(/\s+/g, " ");
    if (!id || id.length > 64) throw new Refusal("A counter's name has 1 to 64 characters.");
    const added = await this.#store.query(
      "INSERT INTO counters (id, is_server) VALUES ($1, $2) ON CONFLICT DO NOTHING RETURNING id",
      [id, isServer],
    );
    if (added.length === 0) throw new Refusal(`The shop already has, or had, a counter “${id}”. Choose another name.`);
  }

  /** Whoever lets a PC in again has found it: nobody waits for another one any more. */
  async setBlocked(counterId: string, blocked: boolean): Promise<void> {
    const values = [!blocked];
    await this.#update(counterId, "enabled = $2, replacement_pending = replacement_pending AND NOT $2", { values });
  }

  /** The old PC's sales stay, and those it has not sent yet are taken when they come. */
  async replace(counterId: string): Promise<void> {
    await this.#update(counterId, "replacement_pending = true", { where: `EXISTS ${ITS_PC}` });
  }

  /** A cashier of a counter that is gone would be seen nowhere, and nobody else could have the name. */
  async remove(counterId: string): Promise<void> {
    const cashiers = await this.#store.query<{ username: string }>(
      "SELECT username FROM accounts WHERE counter = $1 AND NOT removed ORDER BY created_at",
      [counterId],
    );
    if (cashiers.length > 0) {
      const names = cashiers.map(({ username }) => username).join(", ");
      throw new Refusal(`Move the cashiers of “${counterId}” to another counter first, or remove them: ${names}.`);
    }
    await this.#update(counterId, "removed = true", { where: `NOT EXISTS ${ITS_PC}` });
  }

  async #update(
    counterId: string,
    change: string,
    { where = "true", values = [] }: { where?: string; values?: unknown[] },
  ): Promise<void> {
    const changed = await this.#store.query(
      `UPDATE counters SET ${change} WHERE id = $1 AND NOT removed AND NOT is_server AND ${where} RETURNING id`,
      [counterId, ...values],
    );
    if (changed.length === 0) throw new Refusal("This counter has changed. Refresh the list.");
    this.#known.clear();
  }

  /** What a PC can ask for, the free ones first: the server's own counter only on the server PC. */
  async available(isServerPc: boolean): Promise<ShopCounter[]> {
    const counters = (await this.list()).filter(({ enabled, registered, replacementPending, isServer }) =>
      // Whatever PC kept the shop before: its own counter belongs to the one that keeps it now.
      // What a stolen PC was blocked for is nothing to the next one.
      isServer ? isServerPc : replacementPending || (enabled && !registered),
    );
    return counters.sort((one, other) => Number(one.registered) - Number(other.registered));
  }

  /** Files the request of a PC, and answers the code that the administrator has to type. */
  async ask(
    { wasServer = false, ...asked }: ServerRequests["pairingAsk"],
    { isServerPc, from }: { isServerPc: boolean; from: string },
  ) {
    const id = randomUUID();
    this.#noteRequest(id, from);
    const counters = await this.available(isServerPc);
    if (!counters.some(({ counterId }) => counterId === asked.counterId)) {
      throw new Refusal("This counter is not free. Ask the shop administrator to create one.");
    }
    const waiting = (await this.pending()).filter(({ machineId }) => machineId !== asked.machineId);
    const ofSender = waiting.filter(({ requestId }) => this.#asked.get(requestId)?.from === from);
    if (waiting.length >= MOST_REQUESTS || ofSender.length >= MOST_OF_ONE) {
      throw new Refusal("Too many PCs are waiting for approval. Try again later.");
    }
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    await this.#store.query("UPDATE approvals SET status = 'rejected' WHERE machine_id = $1 AND status = 'pending'", [
      asked.machineId,
    ]);
    await this.#store.query(
      `INSERT INTO approvals (id, counter, machine_id, was_server, ticket_hash, code, created_at, expires_at)
       VALUES ($1, $2, $3, $4, $5, $6, $7, $8)`,
      [
        ...[id, asked.counterId, asked.machineId, wasServer, hashSecret(asked.ticket), code],
        ...[this.#now(), this.#now(APPROVAL_LIMIT)],
      ],
    );
    return { requestId: id, approvalCode: code, expiresIn: APPROVAL_LIMIT };
  }

  /** At once, so that many requests of the same moment count as well. */
  #noteRequest(id: string, from: string): void {
    const now = this.#clock();
    // Also what was noted before somebody has put this PC's clock back.
    for (const [known, { at }] of this.#asked) if (Math.abs(now - at) > APPROVAL_LIMIT) this.#asked.delete(known);
    const lately = [...this.#asked.values()].filter((each) => each.from === from && Math.abs(now - each.at) < MINUTE);
    if (lately.length >= MOST_OF_ONE) throw new Refusal("Too many requests. Wait a minute, then ask again.");
    this.#asked.set(id, { from, at: now });
  }

  async pending(): Promise<PairingRequest[]> {
    const rows = await this.#store.query<ApprovalRow>(
      "SELECT * FROM approvals WHERE status = 'pending' AND expires_at > $1 ORDER BY created_at",
      [this.#now()],
    );
    return rows.map(({ id, counter, machine_id: machineId, was_server: wasServer, created_at: createdAt }) => ({
      requestId: id,
      counterId: counter,
      counterName: counter,
      machineId,
      wasServer,
      createdAt: createdAt.toISOString(),
    }));
  }

  /** The approval holds for as long again as the request did. */
  async approve(requestId: string, code: string): Promise<void> {
    const [row] = await this.#store.query<ApprovalRow>(
      `UPDATE approvals SET tries = tries + 1 WHERE id = $1 AND status = 'pending' AND expires_at > $2 RETURNING *`,
      [requestId, this.#now()],
    );
    if (!row) throw new Refusal("This request has run out. Ask for approval again on the counter.");
    if (row.code !== code) {
      if (row.tries < MOST_TRIES) throw new Refusal("This is not the code that the counter shows. Type it again.");
      await this.reject(requestId);
      throw new Refusal("Too many wrong codes. Ask for approval again on the counter.");
    }
    await this.#store.query("UPDATE approvals SET status = 'approved', expires_at = $2 WHERE id = $1", [
      requestId,
      this.#now(APPROVAL_LIMIT),
    ]);
  }

  async reject(requestId: string): Promise<void> {
    await this.#store.query("UPDATE approvals SET status = 'rejected' WHERE id = $1 AND status = 'pending'", [
      requestId,
    ]);
  }

  async check(requestId: string, ticket: string) {
    const row = await this.#approval(requestId, ticket);
    if (row.status === "rejected") return { status: "rejected" as const };
    const expiresIn = row.expires_at.getTime() - this.#clock();
    return expiresIn > 0 ? { status: row.status, expiresIn } : { status: "expired" as const };
  }

  /** Makes an approved PC the counter's. The same secret again is the same registration, whenever it comes. */
  async register({ requestId, ticket, secret, openDay }: ServerRequests["pairingRegister"]): Promise<Registration> {
    const approval = await this.#approval(requestId, ticket);
    let replaced: { id: string }[] = [];
    const registration = await this.#store.change(async (turn) => {
      const [known] = await turn.query<RegistrationRow>(`${REGISTRATIONS} WHERE secret_hash = $1`, [
        hashSecret(secret),
      ]);
      if (known) return registrationOf(known);
      const [current] = await turn.query<ApprovalRow>("SELECT * FROM approvals WHERE id = $1 FOR UPDATE", [requestId]);
      if (current?.status !== "approved" || current.registration || current.expires_at.getTime() < this.#clock()) {
        throw new Refusal("The approval has run out. Ask the administrator for approval again.", "NOT_APPROVED");
      }
      const { counter, machine_id: machineId } = approval;
      replaced = await turn.query<{ id: string }>(
        `UPDATE registrations SET active = false WHERE counter = $1 AND active
           AND EXISTS (SELECT 1 FROM counters WHERE id = $1 AND (replacement_pending OR is_server)) RETURNING id`,
        [counter],
      );
      const id = randomUUID();
      const taken = await turn.query("SELECT 1 FROM registrations WHERE counter = $1 AND active", [counter]);
      if (taken.length > 0) throw new Refusal("Another PC became this counter meanwhile. Choose another one.");
      await turn.query("INSERT INTO registrations (id, counter, machine_id, secret_hash) VALUES ($1, $2, $3, $4)", [
        id,
        counter,
        machineId,
        hashSecret(secret),
      ]);
      // The server PC goes on with the numbers of the shop, also where the others begin new series.
      await turn.query(
        `UPDATE registrations SET series = 1 FROM counters
         WHERE registrations.id = $1 AND counters.id = counter AND is_server
           AND NOT EXISTS (SELECT 1 FROM registrations WHERE series = 1)`,
        [id],
      );
      await turn.query(
        "UPDATE counters SET enabled = enabled OR replacement_pending, replacement_pending = false WHERE id = $1",
        [counter],
      );
      await turn.query("UPDATE approvals SET registration = $2 WHERE id = $1", [requestId, id]);
      const [row] = await turn.query<RegistrationRow>(`${REGISTRATIONS} WHERE registrations.id = $1`, [id]);
      nameShop(turn);
      await this.keepOpen(turn, counter, openDay);
      return registrationOf(row as RegistrationRow);
    });
    this.#known.clear();
    this.#asked.delete(requestId);
    for (const { id } of replaced) this.#onReplaced(id);
    return registration;
  }

  /**
   * A new counter begins with today. What an earlier PC has left open goes on, and so does the open day that a PC brings
   * along from the shop's lost server, or from its time as the only one: what was sold on it would lie in no close.
   */
  async keepOpen(turn: StoreTurn, counter: string, brought?: string): Promise<void> {
    const known = JSON.parse(turn.value("pos_business_day", counter)?.text ?? "null") as string | null;
    const closes = await turn.query(
      "SELECT 1 FROM records WHERE list = 'pos_day_closes' AND counter = $1 AND day >= $2 AND data IS NOT NULL",
      [counter, brought ?? ""],
    );
    const isOpen = brought !== undefined && closes.length === 0;
    const day = isOpen && (known === null || brought < known) ? brought : (known ?? calendarBusinessDay(this.#now()));
    if (day !== known) turn.setValue("pos_business_day", JSON.stringify(day), counter);
  }

  /** The PC behind a request, by its secret. */
  async find(registrationId: string, secret: string): Promise<Registration | undefined> {
    const hash = hashSecret(secret);
    const known = this.#known.get(hash);
    if (known) return known.id === registrationId ? known : undefined;
    const [row] = await this.#store.query<RegistrationRow>(
      `${REGISTRATIONS} WHERE registrations.id = $1 AND secret_hash = $2`,
      [registrationId, hash],
    );
    if (!row) return undefined;
    const found = registrationOf(row);
    this.#known.set(hash, found);
    return found;
  }

  /** Of any PC that was ever paired. */
  async secretHash(registrationId: string): Promise<string | undefined> {
    const [row] = await this.#store.query<{ secret_hash: string }>(
      "SELECT secret_hash FROM registrations WHERE id = $1",
      [registrationId],
    );
    return row?.secret_hash;
  }

  /** The server PC's own counter, once it is paired. */
  async ofServerPc(): Promise<Registration | undefined> {
    const [row] = await this.#store.query<RegistrationRow>(`${REGISTRATIONS} WHERE is_server AND active`);
    return row && registrationOf(row);
  }

  async #approval(requestId: string, ticket: string): Promise<ApprovalRow> {
    const [row] = await this.#store.query<ApprovalRow>("SELECT * FROM approvals WHERE id = $1 AND ticket_hash = $2", [
      requestId,
      hashSecret(ticket),
    ]);
    if (!row) throw new Refusal("The server doesn't know this request. Ask for approval again.", "NOT_APPROVED");
    return row;
  }

  #now(later = 0): Date {
    return new Date(this.#clock() + later);
  }
}

function registrationOf(row: RegistrationRow): Registration {
  const { id, counter, series, is_server: isServer, was_server: wasServer } = row;
  const state = row.active ? (row.enabled ? "active" : "blocked") : "replaced";
  return { id, counter, isServer, series, state, wasServer };
}
