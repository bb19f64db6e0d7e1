/** The highest id in use; new records count on from it. Some imports left numbers as texts, which count as well. */
export function highestId(records: readonly { id: unknown }[], least: number): number {
  return records.reduce((highest, { id }) => {
    const number = Number(id);
    return Number.isSafeInteger(number) && number > highest ? number : highest;
  }, least);
}
