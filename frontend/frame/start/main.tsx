// The kit's looks come first: those of the screens build on them.
import "@fontsource-variable/inter";
import "../../kit/theme.css";

import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { App } from "./App";
import { ErrorBoundary } from "./ErrorBoundary";
import { takeKeysFromBrowser } from "./shopKeys";
import { applyLastTheme, followPageTheme } from "./windowTheme";
import "../frame.css";

const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");

// Whoever works on the screens needs the browser's tools.
if (!import.meta.env.DEV) takeKeysFromBrowser();
applyLastTheme();
followPageTheme();
createRoot(root).render(
  <StrictMode>
    <ErrorBoundary>
      <App />
    </ErrorBoundary>
  </StrictMode>,
);
