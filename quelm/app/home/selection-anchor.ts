/** The id of the selection section; other pages link to it as "/quelm/#selection". */
export const SELECTION_ID = 'selection';

export const scrollToSelection = () => document.getElementById(SELECTION_ID)?.scrollIntoView();
