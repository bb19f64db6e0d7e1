import { type AriaRole, type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useWorkTabActive } from "../behaviour/workTabActive";
import { classes } from "../classes";
import { panelPlace } from "./panelPlace";
import { tabRound } from "./tabRound";

interface Props {
  /** Which edge of the anchor the panel keeps to. */
  align?: "left" | "right";
  /** As wide as the anchor. */
  stretch?: boolean;
  onClose?(): void;
  role?: AriaRole;
  label?: string;
  /** In pixels. */
  maxHeight?: number;
  className?: string;
  children: ReactNode;
}

/** A panel that hangs from the element in which it is rendered, drawn over everything else. */
export function FloatingPanel(props: Props) {
  const [marker, setMarker] = useState<HTMLElement | null>(null);
  if (!useWorkTabActive()) return null;
  const anchor = marker?.parentElement;
  return (
    <>
      <span ref={setMarker} hidden />
      {/* A modal dialog takes the keyboard and the pointer from all that lies outside of it. */}
      {anchor && createPortal(<Panel {...props} anchor={anchor} />, anchor.closest('[role="dialog"]') ?? document.body)}
    </>
  );
}

function Panel({
  anchor,
  align = "right",
  stretch = false,
  onClose,
  role = "group",
  label,
  maxHeight,
  className,
  children,
}: Props & { anchor: HTMLElement }) {
  const panel = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const element = panel.current;
    if (!element) return;
    const place = () => {
      const borders = element.offsetHeight - element.clientHeight;
      const { left, top, width } = panelPlace(
        anchor.getBoundingClientRect(),
        { width: element.offsetWidth, height: element.scrollHeight + borders },
        { width: window.innerWidth, height: window.innerHeight },
        { align, stretch, maxHeight },
      );
      Object.assign(element.style, { left: `${left}px`, top: `${top}px`, width: stretch ? `${width}px` : "" });
      element.style.opacity = "1";
    };
    place();
    const sizes = new ResizeObserver(place);
    sizes.observe(anchor);
    sizes.observe(element);
    window.addEventListener("resize", place);
    window.addEventListener("scroll", place, { capture: true, passive: true });
    return () => {
      sizes.disconnect();
      window.removeEventListener("resize", place);
      window.removeEventListener("scroll", place, { capture: true });
    };
  }, [anchor, align, stretch, maxHeight]);

  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    // The panel stands at the end of the page, but for the keyboard it follows its anchor.
    if (panel.current) tabRound(event, anchor, panel.current);
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return;
    const isBeneathDialog = panel.current?.closest('[aria-hidden="true"]');
    if (isBeneathDialog) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.repeat) return;
    onClose?.();
    anchor.querySelector("button")?.focus();
  });

  useEffect(() => {
    // The screen closes the panel on a press outside of it: a press inside must not look like one. Its own rows have to
    // hear of it, and theirs come by the body.
    const page = document.documentElement;
    const keepPress = (event: Event) => panel.current?.contains(event.target as Node) && event.stopPropagation();
    page.addEventListener("mousedown", keepPress);
    window.addEventListener("keydown", pressKey, { capture: true });
    return () => {
      page.removeEventListener("mousedown", keepPress);
      window.removeEventListener("keydown", pressKey, { capture: true });
    };
  }, []);

  return (
    <div
      ref={panel}
      {...{ role, "aria-label": label }}
      data-escape-surface
      className={classes("floating-panel", className)}
      style={{ maxHeight: maxHeight && `min(${maxHeight}px, 100vh - 16px)` }}
    >
      {children}
    </div>
  );
}
