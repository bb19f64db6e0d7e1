/** Keeps what follows on an Urdu name, such as a price or a day, on its own side of it. */
export const isolated = (name: string): string => (/[\u0590-\u08ff]/.test(name) ? `\u2068${name}\u2069` : name);
