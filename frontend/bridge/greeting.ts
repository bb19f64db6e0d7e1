import type { Greeting } from "../../shared/bridge/greeting";

declare global {
  /** The host writes it above this script. */
  const greeting: Greeting;
}
