import { type ComponentProps, type CSSProperties, useState } from "react";
import { pictureAddress } from "../core/pictures/images";

const PLACEHOLDER = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 160">
<rect width="160" height="160" rx="20" fill="#eef1f5"/>
<circle cx="80" cy="78" r="52" fill="#f8fafc"/>
<ellipse cx="80" cy="119" rx="36" ry="5" fill="#d5dbe4"/>
<path d="M80 42l34 16-34 16-34-16z" fill="#c3ccd8"/>
<path d="M46 58l34 16v42l-34-17z" fill="#aab5c4"/>
<path d="M114 58L80 74v42l34-17z" fill="#94a1b3"/>
<path d="M66 48.6l34 16v12l-8-2.4v-6l-33-16z" fill="#e6eaf0"/>
<path d="M54 91l12 6" stroke="#e6eaf0" stroke-width="3" stroke-linecap="round"/>
</svg>`,
)}`;

interface Props extends Omit<ComponentProps<"img">, "src"> {
  /** The picture as the product's record names it; may be empty. */
  src: string;
}

/** A product's picture, or an empty carton where there is none or it can't be loaded. */
export function ProductImage({ src, alt = "", style, ...image }: Props) {
  const [failed, setFailed] = useState("");
  const isMissing = !src.trim() || src === failed;
  return (
    <img
      {...image}
      alt={alt}
      src={isMissing ? PLACEHOLDER : pictureAddress(src)}
      style={isMissing ? { ...style, objectFit: "contain" } : style}
      onError={() => !isMissing && setFailed(src)}
    />
  );
}

interface IconProps {
  /** In pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
  /** Without a name it is decoration. */
  "aria-label"?: string;
}

/** The carton as a small icon, for products without a picture. */
export function ProductIcon({ size = 24, className, style, "aria-label": label }: IconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      className={className}
      style={{ ...style, flexShrink: 0, color: "#a8b3c2" }}
      fill="currentColor"
      role={label && "img"}
      aria-label={label}
      aria-hidden={!label}
    >
      <path d="M12 2.5l9 4.2-9 4.2-9-4.2z" opacity=".55" />
      <path d="M3 8l8.3 3.9v9.6L3 17.3z" opacity=".8" />
      <path d="M21 8l-8.3 3.9v9.6l8.3-4.2z" />
      <path d="M7.2 4.8l9 4.2v3l-1.8.8V9.9L5.5 5.6z" opacity=".7" />
      <path d="M5 15l2.6 1.3" stroke="#fff" strokeWidth="1" strokeLinecap="round" opacity=".8" />
    </svg>
  );
}
