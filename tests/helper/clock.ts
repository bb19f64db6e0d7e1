/** A script for the host and its pages alike: their clock shows the given time now, and runs on. */
export function clockScript(now: string): string {
  return `{
    const SystemDate = Date;
    const ahead = ${Date.parse(now) - Date.now()};
    globalThis.Date = class Date extends SystemDate {
      constructor(...values) {
        super(...(values.length > 0 ? values : [SystemDate.now() + ahead]));
      }
      static now() {
        return SystemDate.now() + ahead;
      }
    };
  }`;
}
