import { writeFileSync } from "node:fs";
import { pathToFileURL } from "node:url";

const LOOK_EVERY = 20;

/** Has a program or a page take its clock for so many milliseconds ahead as the expression says. */
const dateAhead = (ahead: string) => `{
    const SystemDate = Date;
    const ahead = () => ${ahead};
    globalThis.Date = class Date extends SystemDate {
      constructor(...values) {
        super(...(values.length > 0 ? values : [SystemDate.now() + ahead()]));
      }
      static now() {
        return SystemDate.now() + ahead();
      }
    };
  }`;

/** A script for the host and its pages alike: their clock shows the given time now, and runs on. */
export const clockScript = (now: string): string => dateAhead(String(Date.parse(now) - Date.now()));

/** A script for a page whose clock is set while it is open. */
export const setClockScript = (ahead: number): string =>
  `if (globalThis.clockAhead === undefined) ${dateAhead("globalThis.clockAhead")}
  globalThis.clockAhead = ${ahead};`;

/** What a host, and every program that it starts, needs to go by the clock in a file. */
export function followClock(file: string): { NODE_OPTIONS: string } {
  const script = `
    import { readFileSync } from "node:fs";
    const follow = () => {
      globalThis.clockAhead = Number(readFileSync(new URL("${pathToFileURL(file)}"), "utf8")) || 0;
    };
    follow();
    setInterval(follow, ${LOOK_EVERY}).unref();
    ${dateAhead("globalThis.clockAhead")}`;
  return { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}` };
}

/** Answers once every program that goes by the file has seen it. */
export async function setClockIn(file: string, ahead: number): Promise<void> {
  writeFileSync(file, String(ahead));
  await new Promise((resolve) => setTimeout(resolve, 10 * LOOK_EVERY));
}
