/*
 * Holds a product form back until products and options have loaded without an error, and turns
 * away those who may not edit on a shared catalogue. Once opened, the gate never closes on later
 * loading or errors; these only add a line above the form. The form inside calls `onOver` when it
 * is done, which replaces it with a fresh one.
 */
import { Server } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import { useAuth } from "../../core/auth";
import { Button, EmptyState, ErrorLine, Spinner, useWorkTabActive } from "../../kit";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";

/**
 * Opens the product form once there is all that it needs. An open form stays, whatever fails later: it holds what
 * somebody has typed.
 */
export function CatalogueGate({ children }: { children(onOver: () => void): ReactNode }) {
  const { isShared, user } = useAuth();
  const products = useProducts();
  const options = useAttributes();
  const [isOpen, setOpen] = useState(false);
  if (isShared && user?.role !== "admin") return <OnServerOnly />;

  // A failure of the products comes first, so Retry reloads them; one of the options shows once
  // that is gone.
  const failure = products.error ? { text: products.error, retry: products.reloadProducts } : undefined;
  const problem = failure ?? (options.error ? { text: options.error, retry: options.reload } : undefined);
  const isLoading = products.loading || options.loading;
  // Set while rendering, so React draws again at once with the form. The test for `isOpen` keeps
  // this from repeating.
  if (!isOpen && !isLoading && !problem) setOpen(true);
  return (
    <div className="page">
      {problem && (
        <div className="flex items-center gap-2">
          <ErrorLine className="flex-1">{problem.text}</ErrorLine>
          <Button onClick={problem.retry}>Retry</Button>
        </div>
      )}
      {isOpen ? (
        <FreshForm>{children}</FreshForm>
      ) : (
        isLoading && <Spinner label={products.loading ? "Loading product catalogue…" : "Loading product options…"} />
      )}
    </div>
  );
}

/** Where a tab stays open after its product was saved, a new form stands in it when somebody comes back. */
function FreshForm({ children }: { children(onOver: () => void): ReactNode }) {
  const isShown = useWorkTabActive();
  const [form, setForm] = useState({ count: 0, isOver: false });
  // In a tab that is in view this happens at once, and the empty state is never drawn. It is the
  // raised count in the key, 0 to 1, that then makes React drop the old form with its typed
  // values.
  if (form.isOver && isShown) setForm({ ...form, isOver: false });
  if (form.isOver) return null;
  return (
    <div key={form.count} className="contents">
      {children(() => setForm({ count: form.count + 1, isOver: true }))}
    </div>
  );
}

function OnServerOnly() {
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={Server}
      title="Only the administrator on the server PC can edit shop products."
      action={<Button onClick={() => navigate("/products")}>Back to products</Button>}
    />
  );
}
