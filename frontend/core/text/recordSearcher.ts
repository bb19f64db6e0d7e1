import { normalizeSearch } from "../../../shared/searchText";
import { type SearchValue, textRelevance, textsMatch } from "./searchMatching";

/** A search through records by some of their values, of which the first is their name. */
export function recordSearcher<Row>(rows: readonly Row[], valuesOf: (row: Row) => readonly SearchValue[]) {
  // Worked out once, since every letter asks all of them again.
  let searched: readonly { row: Row; texts: readonly string[]; name: readonly string[] }[] | undefined;

  const prepare = () => {
    searched ??= rows.map((row) => {
      const texts = valuesOf(row).map(normalizeSearch);
      return { row, texts, name: texts.slice(0, 1) };
    });
    return searched;
  };

  /** The best names first; what fits by something else comes after them, in the order of the records. */
  function find(search: string): readonly Row[] {
    const wanted = normalizeSearch(search);
    if (!wanted) return rows;
    const byScore: Row[][] = [];
    for (const { row, texts, name } of prepare()) {
      if (!textsMatch(wanted, texts)) continue;
      const score = textRelevance(wanted, name);
      byScore[score] ??= [];
      byScore[score].push(row);
    }
    return byScore.flat();
  }
  return { prepare, find };
}

/** The same for people, who go by more than their first word: where nobody is called "Nasreen …", Baji Nasreen is found. */
export function peopleSearcher<Person>(
  people: readonly Person[],
  valuesOf: (person: Person) => readonly SearchValue[],
) {
  const { prepare, find } = recordSearcher(people, valuesOf);
  return { prepare, find: (search: string) => foundOrWithin(find, search) };
}

/** What a search finds, or else what has its text somewhere inside. */
export function foundOrWithin<Row>(find: (search: string) => readonly Row[], search: string): readonly Row[] {
  const found = find(search);
  return found.length > 0 ? found : find(`*${search.trim()}`);
}
