/*
 * Holds the rules of the setup forms apart from their markup: when the server may be changed,
 * which values a form starts with and what is wrong with the typed ones. The checks return a
 * message for a bad field and false for a good one.
 */
import type { ServerPhase, ServerStatus } from "../../../shared/bridge/serverOperations";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../../shared/people/accounts";
import type { Problems } from "../../kit";

const BUILT_IN_DATABASE = "kavro_pos_shop";
/**
 * The prefix has 17 characters and up to 40 may follow, which makes the 57 that the name field
 * allows.
 */
const OWN_DATABASE = /^kavro_pos_mc_dev_[a-z0-9_]{1,40}$/;
/**
 * A missing phase is allowed in the type so that it can be looked up; it counts as not busy.
 */
const BUSY_PHASES: readonly (ServerPhase | undefined)[] = [
  "running",
  "starting",
  "stopping",
  "provisioning",
  "disposed",
];

/** Nothing of the server can be set up while it is at work. */
export const isAtWork = ({ phase }: ServerStatus): boolean => BUSY_PHASES.includes(phase);

/**
 * Not the opposite of isAtWork: an unknown phase is neither.
 */
export const isAtRest = ({ phase }: ServerStatus): boolean => phase === "stopped" || phase === "failed";

export interface ServerSettings {
  isBuiltIn: boolean;
  databaseName: string;
  /**
   * Ports stay text while they are edited; the form turns them into numbers on saving.
   */
  databasePort: string;
  port: string;
  databaseUser: string;
  databasePassword: string;
}

/**
 * A status without a name means the built-in database, yet the name field gets a valid proposal
 * for whoever unticks it. Credentials start empty.
 */
export function settingsOf({ databaseName, databasePort = 5432, port = 8443 }: ServerStatus): ServerSettings {
  return {
    isBuiltIn: databaseName === undefined || databaseName === BUILT_IN_DATABASE,
    databaseName: databaseName ?? "kavro_pos_mc_dev_shop",
    databasePort: String(databasePort),
    port: String(port),
    databaseUser: "",
    databasePassword: "",
  };
}

/**
 * The digit test comes first because Number would also accept "1e3" or an empty text.
 */
const isPort = (typed: string, least: number) =>
  /^\d+$/.test(typed) && Number(typed) >= least && Number(typed) <= 65_535;

export function checkSettings(typed: ServerSettings): Problems<ServerSettings> {
  const port = !isPort(typed.port, 1024) && "Enter a port from 1024 to 65535.";
  // The other fields are hidden then, and a problem in one of them could not be seen.
  if (typed.isBuiltIn) return { port };
  return {
    port,
    databaseName:
      !OWN_DATABASE.test(typed.databaseName) &&
      "Begin with kavro_pos_mc_dev_ and go on with 1 to 40 small letters, digits or underscores.",
    databasePort: !isPort(typed.databasePort, 1) && "Enter a port from 1 to 65535.",
    databaseUser: !typed.databaseUser && "Enter the database username.",
    databasePassword: !typed.databasePassword && "Enter the database password.",
  };
}

export interface Owner {
  username: string;
  password: string;
  again: string;
}

/**
 * The username is measured without outer spaces: "ab " counts as 2 and is refused.
 */
export const checkOwner = ({ username, password, again }: Owner): Problems<Owner> => ({
  username: username.trim().length < 3 && "Enter a username of at least 3 characters.",
  password: password.length < MIN_PASSWORD_LENGTH && SHORT_PASSWORD,
  again: again !== password && "Confirm the same new server password.",
});
