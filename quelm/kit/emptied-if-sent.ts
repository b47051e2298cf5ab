/** What a form holds once `sent` has gone through: it is emptied only while nothing else has been typed into it. */
export function emptiedIfSent<Form>(held: Form, sent: Form, empty: Form): Form {
  return JSON.stringify(held) === JSON.stringify(sent) ? empty : held;
}
