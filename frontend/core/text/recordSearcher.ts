import { isDialled, mobileBegins, phoneKey } from "../../../shared/phoneKey";
import { normalizeSearch, within } from "../../../shared/searchText";
import { linesMatch, searchLines } from "../../../shared/searchWords";
import { digitsOnly, formatPhone } from "./phones";
import { type SearchValue, textRelevance } from "./searchMatching";

/** A search through records by some of their values, of which the first is their name. */
export function recordSearcher<Row>(rows: readonly Row[], valuesOf: (row: Row) => readonly SearchValue[]) {
  // Worked out once, since every letter asks all of them again.
  let searched: readonly { row: Row; lines: string; name: readonly [string] }[] | undefined;

  const prepare = () => {
    searched ??= rows.map((row) => {
      const values = valuesOf(row);
      return { row, lines: searchLines(values), name: [normalizeSearch(values[0])] };
    });
    return searched;
  };

  /** The best names first; what fits by something else comes after them, in the order of the records. */
  function find(search: string): readonly Row[] {
    const wanted = normalizeSearch(search);
    if (!wanted) return rows;
    const byScore: Row[][] = [];
    for (const { row, lines, name } of prepare()) {
      if (!linesMatch(wanted, lines)) continue;
      const score = textRelevance(wanted, name);
      byScore[score] ??= [];
      byScore[score].push(row);
    }
    return byScore.flat();
  }
  return { prepare, find };
}

/** What people are found by: their name, then the rest, and the phone number in each of its spellings. */
interface SearchedPerson {
  values: readonly SearchValue[];
  phone: string | undefined;
}

/**
 * The same for people, who go by more than their first word: where nobody is called "Nasreen …", Baji Nasreen is found.
 * A whole phone number finds everybody who has it.
 */
export function peopleSearcher<Person>(people: readonly Person[], searched: (person: Person) => SearchedPerson) {
  const texts = recordSearcher(people, (person) => {
    const { values, phone } = searched(person);
    return [...values, phone, digitsOnly(phone), formatPhone(phone)];
  });
  let keys: readonly string[] | undefined;
  const prepare = () => {
    texts.prepare();
    keys ??= people.map((person) => phoneKey(searched(person).phone));
    return keys;
  };
  const withPhone = (fits: (key: string) => boolean) => {
    const known = prepare();
    return people.filter((_, place) => fits(known[place] ?? ""));
  };

  function find(search: string): readonly Person[] {
    const found = foundOrWithin(texts.find, search);
    const number = normalizeSearch(search);
    if (!isDialled(number)) return found;
    const key = phoneKey(number);
    const owners = key ? withPhone((own) => own === key) : [];
    if (owners.length > 0) return [...new Set([...owners, ...found])];
    // Beside others these would only be in the way: a first "3" fits every mobile number.
    return found.length > 0 ? found : withPhone((own) => mobileBegins(own, digitsOnly(number)));
  }
  return { prepare, find };
}

/** What a search finds, or else what has its text somewhere inside. */
export function foundOrWithin<Row>(find: (search: string) => readonly Row[], search: string): readonly Row[] {
  const found = find(search);
  return found.length > 0 ? found : find(within(search));
}
