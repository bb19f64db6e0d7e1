import { Fragment } from "react";

interface Props {
  /** Those that are missing or empty are left out. */
  texts: readonly (string | false | null | undefined)[];
}

/** Short texts in one line, with dots between them. An Urdu name among them doesn't turn round what stands beside it. */
export function DottedTexts({ texts }: Props) {
  const shown = texts.filter((text) => typeof text === "string" && text !== "");
  return (
    <span title={shown.join(" · ")}>
      {shown.map((text, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two of them can be the same
        <Fragment key={place}>
          {place > 0 && " · "}
          <bdi>{text}</bdi>
        </Fragment>
      ))}
    </span>
  );
}
