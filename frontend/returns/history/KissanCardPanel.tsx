import { lazy, Suspense } from "react";

const KissanReceivable = lazy(async () => {
  const { KissanReceivable } = await import("../../agri/kissan/KissanReceivable");
  return { default: KissanReceivable };
});

/** What the bank owes for Kissan Card bills. */
export const KissanCardPanel = ({ onClose }: { onClose?(): void }) => (
  <Suspense>
    <KissanReceivable onClose={onClose} />
  </Suspense>
);
