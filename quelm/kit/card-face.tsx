/**
 * Draws a payment card from plain texts, with name and corner on the top line, then monogram and
 * caption.
 */
interface Props {
  name: string;
  /** Stands opposite the name. */
  corner?: string;
  monogram: string;
  caption: string;
  /**
   * A CSS colour; without it no inline style is set.
   */
  accent?: string;
}

/** The picture of a payment card. */
export function CardFace({ name, corner, monogram, caption, accent }: Props) {
  return (
    <div className="card-face" style={accent ? { backgroundColor: accent } : undefined}>
      <div className="spread">
        <strong>{name}</strong>
        {corner && <span>{corner}</span>}
      </div>
      <b className="card-monogram">{monogram}</b>
      <span>{caption}</span>
    </div>
  );
}
