/*
 * Draws the header of a record about one person, with an avatar letter, name and email beside a
 * badge in the `good` tone; an empty caption adds no line.
 */
import type { Person } from '../lib/consumer-profile.ts';
import { classes } from './classes.ts';

interface Props {
  initial: string;
  person: Person;
  badge: string;
  caption?: string;
  className?: string;
}

export function PersonRow({ initial, person, badge, caption, className }: Props) {
  return (
    <div className={classes(className, 'record-header')}>
      <i className="avatar">{initial}</i>
      <div>
        {caption && <small>{caption}</small>}
        <strong>{person.displayName}</strong>
        <small>{person.email}</small>
      </div>
      <span className="chip good">{badge}</span>
    </div>
  );
}
