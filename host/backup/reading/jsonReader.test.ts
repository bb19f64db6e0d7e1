/*
 * Checks that JsonReader gives the same result wherever its input is cut, and throws on text that
 * ends early, goes on or is malformed. Both tests feed it small pieces from one helper and join
 * what a text says with another.
 */
import { expect, test } from "vitest";
import { JsonReader } from "./jsonReader";

/** The text in pieces of this many bytes: no place is too awkward for a cut. */
function* cut(text: string, length: number): Generator<Buffer> {
  const bytes = Buffer.from(text);
  for (let at = 0; at < bytes.length; at += length) yield Buffer.from(bytes.subarray(at, at + length));
}

/**
 * The spread reads to the end before anything is joined, so a piece overwritten by later reading
 * would show.
 */
const said = (reader: JsonReader) => Buffer.concat([...reader.text()].map((piece) => Buffer.from(piece))).toString();

const list = [{ id: 1, name: 'نمک "fine"\\' }, "a]b", [[], {}, ["}"]], 1.5, null, true, '\u0001\n\t/ 😀 é \\"', {}];
const document = { version: 1, empty: "", data: { list: JSON.stringify(list), none: "[]", plain: "Ali's, [shop]" } };

// The escaping goes by UTF-16 unit, so 😀 becomes two escapes, twelve bytes that must be decoded
// together.
test.each([
  ["compact", JSON.stringify(document)],
  ["indented", ` \r\n${JSON.stringify(document, null, 2)}\n`],
  // As other programs write it, character by character.
  [
    "escaped",
    JSON.stringify(document)
      .replace(/[^ -~]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, "0")}`)
      .replaceAll("/", "\\/"),
  ],
])("a text is read alike however it is cut: %s", (_, text) => {
  for (let length = 1; length < 60; length += 1) {
    const reader = new JsonReader(cut(text, length));
    const read: Record<string, unknown> = {};
    for (const name of reader.members()) {
      if (name !== "data") {
        read[name] = JSON.parse(reader.value().toString());
        continue;
      }
      for (const key of reader.members()) {
        if (key === "plain") read[key] = said(reader);
        else {
          // The inner reader draws its pieces from the outer one; its `end()` also draws what is
          // left, which takes the outer reader past the closing quotation mark.
          const inner = new JsonReader(reader.text());
          read[key] = [...inner.elements()].map((element) => JSON.parse(element.toString()));
          inner.end();
        }
      }
    }
    reader.end();
    expect(read, `pieces of ${length}`).toEqual({ version: 1, empty: "", list, none: [], plain: "Ali's, [shop]" });
  }
});

test("what is cut off or goes on too long is refused", () => {
  const readAll = (text: string) => {
    const reader = new JsonReader(cut(text, 5));
    for (const _ of reader.members()) said(reader);
    reader.end();
  };
  const text = '{"a":"b\\u0041","c":"d"}';
  // The whole text has to pass first, or the refusals below would prove nothing.
  readAll(text);
  for (let length = 0; length < text.length; length += 1) {
    expect(() => readAll(text.slice(0, length)), text.slice(0, length)).toThrow();
  }
  // In turn: a brace too many, a number where a text belongs, no colon, an unknown escape, a list
  // instead of an object.
  for (const wrong of [`${text}}`, '{"a":1}', '{"a" "b"}', '{"a":"\\x"}', '["a"]']) {
    expect(() => readAll(wrong), wrong).toThrow();
  }
});
