/*
 * Shows the receipt's page in a frame between millimetre rulers, at a chosen zoom, and lets the
 * pointer drag it about. The page is laid out at the paper's full width and scaled afterwards, so
 * zooming does not change its line breaks. A ResizeObserver reports the laid-out height, from
 * which the paper's height and the rulers follow. The rulers get scaled pixels together with
 * unscaled millimetres. usePanning supplies the handlers for the scrolling area and the flag for
 * its cursor.
 */
import { type PointerEvent, type Ref, useEffect, useRef, useState } from "react";
import { BetweenRulers, classes, PHYSICAL_ZOOM, RULER_PX, Segments, ZOOM_OPTIONS } from "../../kit";
import { isSheet, type Paper, PIXELS_PER_MM, paperWidth, SHEET_SIZES } from "../designs/papers";
import { ReceiptFrame, ROOM_BELOW } from "../runtime/ReceiptFrame";

interface Props {
  ref?: Ref<HTMLElement>;
  /** The receipt's complete page. */
  html: string;
  paper: Paper;
  /** What the receipt shows, beside its paper. */
  templateName: string;
}

/**
 * The height in unscaled pixels until the observer first reports.
 */
const FIRST_HEIGHT = 360;
/**
 * Pixels kept free across the width, beyond paper and ruler. The content is centred, so both sides
 * share them.
 */
const ROOM_AROUND = 48;

/**
 * The scale is relative to PHYSICAL_ZOOM: that zoom gives 1, and one twice as large gives 2. The
 * label doubles as the value by which a choice is found again, so no two labels may be alike.
 */
const ZOOMS = ZOOM_OPTIONS.map(({ zoom, label }) => {
  const isActualSize = zoom === PHYSICAL_ZOOM;
  return {
    value: label,
    text: isActualSize ? `${label} ★` : label,
    name: isActualSize ? `Actual size ${label}` : `Zoom ${label}`,
    scale: zoom / PHYSICAL_ZOOM,
  };
});
/**
 * The canvas starts with whichever option comes first in the list.
 */
const [ACTUAL_SIZE] = ZOOMS;

/** The receipt as it will print, between rulers. It only pans and zooms: elements are chosen beside it. */
export function ReceiptDesignerCanvas({ ref, html, paper, templateName }: Props) {
  const [zoom, setZoom] = useState(ACTUAL_SIZE?.value);
  // Falls back to 1 if no option has the chosen value, as with an empty list.
  const scale = ZOOMS.find(({ value }) => value === zoom)?.scale ?? 1;
  const receipt = useRef<HTMLDivElement>(null);
  const [drawnHeight, setDrawnHeight] = useState(FIRST_HEIGHT);
  const { isPanning, panning } = usePanning();
  useEffect(() => {
    // The observer reports the layout size, which a CSS scale does not alter, so drawnHeight stays
    // unscaled and is multiplied just once, below. ROOM_BELOW is left out of the height, and the
    // box around the frame clips what extends beyond it.
    const sizes = new ResizeObserver(([entry]) => entry && setDrawnHeight(entry.contentRect.height - ROOM_BELOW));
    if (receipt.current) sizes.observe(receipt.current);
    return () => sizes.disconnect();
  }, []);

  const sheet = isSheet(paper) ? SHEET_SIZES[paper] : undefined;
  const width = paperWidth(paper) * PIXELS_PER_MM;
  // A roll has no height of its own, so its minimum is 0 and it is as long as its content: 360
  // drawn pixels give 360. A sheet keeps its full height and grows only when the receipt is
  // longer.
  const height = Math.max((sheet?.height ?? 0) * PIXELS_PER_MM, drawnHeight);
  // A CSS scale takes up no extra layout space, so the box around the receipt needs the scaled
  // size set on it. Otherwise the scrolling area would still measure the unscaled receipt.
  const drawn = { width: width * scale, height: height * scale };
  return (
    <section ref={ref} aria-label="Receipt design canvas" className="card flex min-w-0 flex-col overflow-hidden">
      <header className="tinted-row flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-1.5">
        <div className="min-w-0 flex-1">
          <p className="truncate font-strong">{`${paper} · ${templateName}`}</p>
          <p className="text-sm text-muted">
            {`${sheet ? `${sheet.width} × ${sheet.height} mm` : `${paper} thermal roll`} · Live canvas`}
          </p>
        </div>
        <span className="text-sm text-muted">Zoom</span>
        <Segments label="Receipt zoom" choices={ZOOMS} value={zoom} onChange={setZoom} />
      </header>
      <div
        {...panning}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
        tabIndex={0}
        className={classes(
          "design-ground flex h-[65dvh] items-start touch-none overflow-auto p-4 -outline-offset-2 select-none lg:h-auto lg:min-h-0 lg:flex-1",
          isPanning ? "cursor-grabbing" : "cursor-grab",
        )}
      >
        <div className="mx-auto" style={{ minWidth: drawn.width + RULER_PX + ROOM_AROUND }}>
          <div className="mx-auto w-max">
            <BetweenRulers
              width={{ px: drawn.width, mm: paperWidth(paper) }}
              height={{ px: drawn.height, mm: height / PIXELS_PER_MM }}
            >
              <div className="pointer-events-none overflow-hidden bg-white shadow-popup" style={drawn}>
                <div ref={receipt} className="origin-top-left" style={{ width, scale: String(scale) }}>
                  <ReceiptFrame html={html} title="Receipt designer preview" />
                </div>
              </div>
            </BetweenRulers>
          </div>
        </div>
      </div>
      <p className="border-t border-line px-3 py-1.5 text-sm text-muted">
        1:1 shows actual paper size at the standard screen scale. 100% and 200% use the same working zoom as Barcode
        Designer. Hold the mouse button and drag the canvas to move around the receipt.
      </p>
    </section>
  );
}

/** For something that scrolls: it follows the hand that holds it. */
function usePanning() {
  // The scroll position plus the pointer's position at the press; null while nothing is held.
  const start = useRef<{ x: number; y: number }>(null);
  const [isPanning, setPanning] = useState(false);

  const begin = (event: PointerEvent<HTMLElement>) => {
    const place = event.currentTarget;
    // This rectangle includes the scroll bars, whereas clientWidth and clientHeight leave them
    // out. A press beyond left + clientWidth is therefore on the bar.
    const { left, top } = place.getBoundingClientRect();
    // The scroll bars are dragged by themselves.
    const isBeside = event.clientX > left + place.clientWidth || event.clientY > top + place.clientHeight;
    if (event.button !== 0 || isBeside) return;
    // Keeps the moves coming to this element when the pointer leaves it during a drag.
    place.setPointerCapture(event.pointerId);
    // The sum stays fixed during the drag. Scrolled to 100 and pressed at 300 it is 400, so a move
    // to 250 scrolls to 150 and the content goes 50 to the left, with the hand.
    start.current = { x: place.scrollLeft + event.clientX, y: place.scrollTop + event.clientY };
    setPanning(true);
  };
  const follow = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) => {
    if (start.current) currentTarget.scrollTo(start.current.x - clientX, start.current.y - clientY);
  };
  // Can run twice for one release, since losing the capture follows the pointer going up; the
  // second run changes nothing.
  const end = () => {
    start.current = null;
    setPanning(false);
  };
  return {
    isPanning,
    panning: {
      onPointerDown: begin,
      onPointerMove: follow,
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture: end,
    },
  };
}
