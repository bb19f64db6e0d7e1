// The kit's looks come first: those of the screens build on them.
import "../kit/theme.css";

import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { App } from "./App";
import { ErrorBoundary } from "./ErrorBoundary";
import { applyLastTheme, followPageTheme } from "./windowTheme";
import "../frame.css";

const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");

applyLastTheme();
followPageTheme();
createRoot(root).render(
  <StrictMode>
    <ErrorBoundary>
      <App />
    </ErrorBoundary>
  </StrictMode>,
);
