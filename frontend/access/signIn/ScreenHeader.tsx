/** The heading of a view on the sign-in page. */
export function ScreenHeader({ title, text }: { title: string; text: string }) {
  return (
    <header>
      <h1 className="page-title">{title}</h1>
      <p className="mt-1 text-muted text-pretty">{text}</p>
    </header>
  );
}
