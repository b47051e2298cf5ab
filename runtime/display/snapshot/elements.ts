/*
 * Gives the model's elements the click, dialog and form behaviour that a browser has built in. A
 * click goes to the listeners first, and its default action follows only if none of them prevented
 * it. The members are installed on shared prototypes, so a script's `click()` takes the same path
 * as the exported function.
 */
import { askToCheckInput, isSubmitButton } from '../document/controls.ts';
import { followLink, toggleDetails } from '../document/default-actions.ts';
import { installLayoutMembers } from '../document/layout.ts';
import { dom, extend } from '../document/model.ts';
import { dispatchUserEvent } from '../document/nodes.ts';
import { invalid, radioGroup } from './forms.ts';
import type { Targets } from './targets.ts';

const PAGE_MARGINS = 32;

function defaultClick(element: Element): void {
  // The link need not be in the document: exports are clicks on links that were never inserted.
  const link = element.closest('a');
  if (link) {
    followLink(link, '导出文件');
  } else if (element.getAttribute('type') === 'submit' || isSubmitButton(element)) {
    const form = element.closest('form');
    // An invalid form gets no `submit` event: `reportValidity` has then focused the first bad
    // control instead. A button outside a form does nothing here.
    if (form?.reportValidity()) dispatchUserEvent(form, 'submit');
  } else if (element.localName === 'summary') {
    toggleDetails(element);
  }
}

export function click(element: Element): void {
  if (!dispatchUserEvent(element, 'click').defaultPrevented) defaultClick(element);
}

export function installElementBehaviour(targets: Targets): void {
  installLayoutMembers(targets, PAGE_MARGINS);

  extend(dom.HTMLElement, {
    click(): void {
      click(this);
    },
    select(): void {},
    showModal(): void {
      this.setAttribute('open', '');
    },
    close(): void {
      this.removeAttribute('open');
      this.dispatchEvent(new Event('close'));
    },
    checkValidity(): boolean {
      return !invalid(this);
    },
    reportValidity(): boolean {
      const control = invalid(this);
      if (!control) return true;
      control.focus();
      askToCheckInput();
      return false;
    },
  });

  extend(dom.HTMLInputElement, {
    get checked(): boolean {
      return this.hasAttribute('checked');
    },
    set checked(checked: boolean) {
      // Checking one radio of three clears the other two. Unchecking leaves the group alone, so
      // the line below must handle it.
      for (const member of checked ? radioGroup(this) : []) member.toggleAttribute('checked', member === this);
      this.toggleAttribute('checked', Boolean(checked));
    },
  });
}
