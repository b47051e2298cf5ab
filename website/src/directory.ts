/*
 * Gives the page's headings and galleries ids, and opens a dialog that links to them. The same
 * dialog serves three navigation buttons: two flags choose its title, whether it has a search
 * field, and whether it lists galleries or headings. The sections are gathered once at setup, but
 * each opening builds a new dialog.
 */
import { all, create, jump, text } from './support.ts';

const labelOf = (section: Element) => (section.getAttribute('aria-label') || section.textContent || '').trim();

function headingOf(search: boolean, media: boolean): string {
  if (search) return text('Search this website', '搜索此网站');
  return media ? text('Media library', '素材库') : text('Sections', '章节菜单');
}

function searchField(): HTMLInputElement {
  const placeholder = text('Search page content', '搜索页面内容');
  const field = create('input', { type: 'search', placeholder });
  field.setAttribute('aria-label', placeholder);
  return field;
}

function linkTo(section: Element, dialog: HTMLDialogElement): HTMLAnchorElement {
  const link = create('a', { href: `#${section.id}`, textContent: labelOf(section) });
  link.addEventListener('click', (event) => {
    // The browser's own jump to the fragment is stopped, so that the dialog closes first and the
    // page then scrolls smoothly.
    event.preventDefault();
    dialog.close();
    jump(section);
  });
  return link;
}

/** Names the page's sections, and lets the global navigation list and search them. */
export function setupDirectory(root: Element): void {
  const sections = all(root, 'h2, h3, .vp1-gallery');
  // An existing id is kept. The number is the place among all sections, so a third section without
  // an id becomes export-section-2.
  for (const [index, section] of sections.entries()) section.id ||= `export-section-${index}`;

  function openDirectory(search = false, media = false): void {
    const dialog = create('dialog', { className: 'vp1-export-dialog' });
    const close = create('button', { type: 'button', textContent: text('Close', '关闭') });
    const field = search ? searchField() : undefined;
    const list = create('nav');
    const candidates = sections.filter((section) => section.matches('.vp1-gallery') === media);

    function fillList(): void {
      // Without a field the query is empty, and since every label includes the empty string, the
      // whole list is shown.
      const query = field?.value.trim().toLowerCase() ?? '';
      const found = candidates.filter((section) => labelOf(section).toLowerCase().includes(query));
      list.replaceChildren(...found.map((section) => linkTo(section, dialog)));
      if (found.length === 0) list.textContent = text('No matching content', '没有匹配内容');
    }

    close.addEventListener('click', () => dialog.close());
    // The close event also follows the Escape key, so the dialog leaves the page either way.
    dialog.addEventListener('close', () => dialog.remove());
    field?.addEventListener('input', fillList);
    dialog.append(close, create('h2', { textContent: headingOf(search, media) }), ...(field ? [field] : []), list);
    // showModal throws for a dialog that is not in the document, so it is attached first.
    root.append(dialog);
    fillList();
    dialog.showModal();
    field?.focus();
  }

  // The buttons are told apart only by their order in the navigation; a missing one is skipped.
  const [searchButton, mediaButton, sectionsButton] = all(root, '.vp1-global-nav button');
  searchButton?.addEventListener('click', () => openDirectory(true));
  mediaButton?.addEventListener('click', () => openDirectory(false, true));
  sectionsButton?.addEventListener('click', () => openDirectory());
}
