import { randomUUID } from "node:crypto";
import type { SessionUser } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import { readSetting } from "../../shared/settings/settingOf";
import { storedAccounts } from "../access/accounts";
import { machineId } from "../access/machineId";
import { requireAdministrator } from "../access/rights";
import type { HostContext } from "../context";
import { counterOf } from "../counter/counter";
import { isCounter } from "../database/place";
import { FIRST, seriesOf } from "../shopServer/counters/invoiceNumbers";
import { hashSecret, newSecret } from "../shopServer/people/secrets";
import type { FirstSettings } from "../shopServer/program/firstSettings";
import type { OwnAccess, OwnServer } from "../shopServer/program/ownAccess";
import { FIRST_SETTINGS } from "../shopServer/sharedSettings";

/** What every counter of a new shop begins with: the settings of the server PC. */
export function firstSettings({ database }: Pick<HostContext, "database">): FirstSettings {
  // A shop charges tax from its first day, also before anybody has looked at that setting.
  const text = (key: string) => database.get(key);
  const tax = { isCharged: readSetting("pos_tax_enabled", text), rate: readSetting("pos_tax_rate", text) };
  const settings = FIRST_SETTINGS.flatMap((key) => {
    const stored = text(key);
    return stored === null ? [] : [{ key, text: stored }];
  });
  return { tax, settings };
}

/** The administrator who is signed in here, and this PC's own counter. */
export async function ownServer(context: HostContext): Promise<OwnServer> {
  const { pairing, state, link } = counterOf(context);
  if (!pairing.kept.registration && isCounter(context) && state?.isServer) {
    // It can't be read on this PC any more. The shop that comes in is told another one.
    pairing.change({ registration: { id: randomUUID(), secret: newSecret(), counterId: state.counterId } });
  }
  const { registration } = pairing.kept;
  return {
    ...firstSettings(context),
    owner: ownerHere(context, requireAdministrator(context)),
    sessions: link.session ? [hashSecret(link.session)] : [],
    ...(registration &&
      isCounter(context) && {
        counter: {
          ...{ id: registration.id, secretHash: hashSecret(registration.secret) },
          // A shop that was brought in can have made it another one since.
          counterId: state?.counterId ?? registration.counterId,
          machineId: await machineId(context.dataFolder),
          openDay: context.database.get("pos_business_day") ?? undefined,
          series: seriesOf(state?.invoicePrefix) ?? FIRST.series,
        },
      }),
  };
}

function ownerHere({ database }: HostContext, { name, multiCounter }: SessionUser): OwnAccess["owner"] {
  const known = multiCounter ? database.queries.counterWork.account(name) : undefined;
  if (known) return { id: known.account.id, username: known.account.username, passwordHash: known.passwordHash };
  const { admin } = storedAccounts(database);
  if (!admin?.passwordHash) throw new Refusal("Log out and sign in again, so that this PC knows the administrator.");
  return { id: randomUUID(), username: admin.username, passwordHash: admin.passwordHash };
}
