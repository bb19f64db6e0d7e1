const WORDS = ["Bill", "Cash", "Sale", "Till", "Shop"] as const;

/** A password that can be told over the counter: "Till-4821-37". */
export function temporaryPassword(): string {
  const [word = 0, number = 0, end = 0] = crypto.getRandomValues(new Uint32Array(3));
  return `${WORDS[word % WORDS.length]}-${1000 + (number % 9000)}-${10 + (end % 90)}`;
}
