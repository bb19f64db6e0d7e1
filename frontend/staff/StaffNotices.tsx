import type { Staff } from "./useStaff";

/** How the link to the shop server stands, and that the records are on their way. */
export function StaffNotices({ staff: { officePanel, loading } }: { staff: Staff }) {
  return (
    <>
      {officePanel}
      {loading && (
        <p role="status" className="text-page-muted">
          Loading employee records…
        </p>
      )}
    </>
  );
}
