import { type ReactNode, useEffect, useRef, useState } from "react";

interface Props {
  /** How wide the page is, in pixels. */
  width: number;
  children: ReactNode;
}

/** A page to be looked at, made smaller where its paper is wider than the place it stands in. */
export function FittedPreview({ width, children }: Props) {
  const place = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY);
  useEffect(() => {
    const sizes = new ResizeObserver(([entry]) => entry && setRoom(entry.contentRect.width));
    if (place.current) sizes.observe(place.current);
    return () => sizes.disconnect();
  }, []);
  return (
    <div ref={place} className="flex justify-center overflow-hidden">
      <div className="flex-none" style={{ zoom: Math.min(1, room / width) }}>
        {children}
      </div>
    </div>
  );
}
