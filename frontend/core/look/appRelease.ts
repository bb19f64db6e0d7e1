import { version } from "../../../package.json";

export const APP_TAGLINE = "Point of sale for your shop";
export const APP_VERSION = version;
/** Stands beside the name at the foot of the sign-in and setup screens. */
export const APP_YEAR = "2026";
