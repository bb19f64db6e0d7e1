import type { RefObject } from "react";

interface Props {
  /** A button beside it opens it with `click()`. */
  ref: RefObject<HTMLInputElement | null>;
  accept: string;
  onChoose(file: File | undefined): void;
}

/** The browser's own choice of a file, without its looks. */
export function FileField({ ref, accept, onChoose }: Props) {
  return (
    <input
      ref={ref}
      type="file"
      accept={accept}
      hidden
      onChange={({ currentTarget }) => {
        onChoose(currentTarget.files?.[0]);
        // The same file can be chosen again.
        currentTarget.value = "";
      }}
    />
  );
}
