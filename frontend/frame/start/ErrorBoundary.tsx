/*
 * Catches what is thrown while the tree below it is drawn, and shows an alert with a reload button
 * in its place. React calls getDerivedStateFromError first, whose state makes the next render
 * leave the children out, and componentDidCatch afterwards for the log. Nothing sets hasFailed
 * back.
 */
import { TriangleAlert } from "lucide-react";
import { Component, type ErrorInfo, type ReactNode } from "react";
import { Button } from "../../kit";

/** Takes the place of everything when a screen cannot be drawn. Only a reload leads back. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  /**
   * Errors in event handlers, timers and plain promises don't come here: React passes on only
   * those from drawing, lifecycle methods and effects.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("Unhandled UI error:", error, componentStack);
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <main className="grid min-h-dvh place-items-center p-4">
        <div role="alert" className="card grid w-full max-w-md justify-items-center gap-3 p-6 text-center">
          <span className="round-icon round-icon-warning">
            <TriangleAlert aria-hidden />
          </span>
          <h1 className="text-lg font-strong">Something went wrong</h1>
          <p className="text-muted text-pretty">
            The screen ran into a problem and could not continue. Your saved data is not affected. If you were in the
            middle of a sale, check Sales History before starting a new one.
          </p>
          <Button variant="main" className="mt-1 w-full" onClick={() => location.reload()}>
            Reload App
          </Button>
        </div>
      </main>
    );
  }
}
