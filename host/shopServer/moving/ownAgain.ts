import type { ServerRequests } from "../../../shared/shopServer/operations";
import { DRAWER_LISTS } from "../../../shared/shopServer/restoredShop";
import { DRAWER_ELSEWHERE, FROM_BACKUP } from "../copies/nameShop";
import type { Registration } from "../counters/shopCounters";
import type { StoreTurn } from "../database/storeTurn";

type Asked = ServerRequests["ownAgain"];

/** Whether anybody has worked with a PC in this shop: from then on, it changes records by commands alone. */
const HAS_BEGUN = `
  SELECT 1 FROM requests JOIN registrations USING (counter)
  WHERE registrations.id = $1 AND made_at > registrations.created_at LIMIT 1`;
const IS_USED = `
  SELECT 1 FROM records WHERE counter = $1 AND list = ANY($2) AND day IS NOT NULL AND data IS NOT NULL LIMIT 1`;
/** A shop comes in with its newest records first: in this order, each one's place is in front of the one before. */
const OF_FORMER = `
  SELECT data FROM records WHERE list = $1 AND id = ANY($2) AND counter = $3 AND data IS NOT NULL ORDER BY revision DESC`;
const MOVE = "UPDATE records SET counter = $4, front = true WHERE list = $1 AND id = ANY($2) AND counter = $3";

/**
 * Gives a PC what the shop has from its backup, as far as that lies in its drawer. Answers whether it does: the server PC may
 * have counted it, which was restored from that backup, or have taken the place of a PC that nobody has used for weeks.
 */
export async function giveBack(
  turn: StoreTurn,
  { id: registration, counter }: Pick<Registration, "id" | "counter">,
  asked: Asked,
): Promise<boolean> {
  const { records, closes, openDay, isInUse } = asked;
  const former = await turn.counterOf(FROM_BACKUP, "");
  if (former === undefined || (await turn.query(HAS_BEGUN, [registration])).length > 0) return false;
  const [server] = await turn.query<{ id: string }>("SELECT id FROM counters WHERE is_server");
  const isOther = server !== undefined && server.id !== counter;
  const countedThere = isOther ? await turn.records("pos_day_closes", { counter: server.id }) : [];
  const known = new Set(closes);
  const hasClosed = countedThere.some(({ id }) => !known.has(String(id)));
  if (hasClosed && (former === server?.id || !isInUse)) return false;

  // What another PC has left open at this counter goes on.
  const isUsed = (await turn.query(IS_USED, [counter, DRAWER_LISTS])).length > 0;
  if (openDay && !isUsed) turn.setValue("pos_business_day", JSON.stringify(openDay), counter);
  if (isOther && former === server.id) turn.setValue(DRAWER_ELSEWHERE, "true", counter);
  for (const { list, ids } of [{ list: "pos_day_closes", ids: closes }, ...records]) {
    const place = [list, ids.map((id) => id.replaceAll("\0", "")), former];
    const rows = await turn.query<{ data: string }>(OF_FORMER, place);
    await turn.query(MOVE, [...place, counter]);
    for (const { data } of rows) turn.put(list, JSON.parse(data), { counter, front: true });
  }
  return true;
}
