import type { CounterStatus } from "./counterChannel";

/** The counter that a PC was before it took the place of its lost server PC. */
export interface FormerCounter {
  counterId: string;
  /** The id of its shop. */
  shop?: string;
  /** The backup that it has made then, with all that it had. */
  backup: string;
  /** As an ISO time. */
  savedAt: string;
  /** The shop as its receipts name it, by the keys of its settings. */
  profile: Partial<Record<ProfileKey, string>>;
}

export const PROFILE_KEYS = ["biz_name", "biz_owner", "biz_phone", "biz_address", "biz_currency", "biz_type"] as const;
type ProfileKey = (typeof PROFILE_KEYS)[number];

/**
 * What a counter can do once its server PC is lost. Nobody has to sign in for it: the administrator signs in there alone. He
 * alone brings the counter back once this PC has a shop of its own.
 */
export interface LostServerOperations {
  /** Saves all that this counter has, and says where. */
  save: { request: object; data: { path: string } };
  /** Saves it too, and begins anew: this PC is to be the shop's server. */
  takePlace: {
    /** Also where another PC says that it has the shop. */
    request: { confirmed?: true };
    data: object;
  };
  /** Makes this PC that counter again. */
  comeBack: {
    /** Also where bills were made here since. */
    request: { confirmed?: true };
    data: object;
  };
}

/** The code of the refusal that a person can overrule: anybody on the network can say so. */
export const SHOP_ELSEWHERE = "SHOP_ELSEWHERE";

/** The code of another one: the counter that comes back doesn't have what this PC has sold since. */
export const SOLD_SINCE = "SOLD_SINCE";

/** So long a server PC may be late, or be mended. */
const LATE = 60 * 60_000;

/** Whether a server has been away for so long that it may be lost. */
export const isLongAway = ({ awaySince }: Pick<CounterStatus, "awaySince">, now: number): boolean =>
  awaySince !== undefined && now - awaySince >= LATE;
