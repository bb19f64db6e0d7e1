const format = new Intl.DateTimeFormat("en-GB", {
  timeZone: "Asia/Karachi",
  day: "numeric",
  month: "long",
  year: "numeric",
});

/** "1 April 2025": the day at the maker's, from which the support team counts, wherever the PC thinks it is. */
export const dayInPakistan = (time: string | number): string => format.format(new Date(time));
