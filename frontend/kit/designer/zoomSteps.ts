/** Designers draw eight pixels to the millimetre at 100 %; at this zoom a design is as large as on paper. */
export const PHYSICAL_ZOOM = (100 * 96) / (25.4 * 8);

export const ZOOM_OPTIONS: readonly { zoom: number; label: string }[] = [
  { zoom: PHYSICAL_ZOOM, label: "1:1" },
  { zoom: 100, label: "100%" },
  { zoom: 200, label: "200%" },
];
