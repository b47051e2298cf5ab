import { html, type Markup } from '#runtime/markup.ts';
import { firstCharacter } from '../../kit/format.ts';
import { state } from '../../state.ts';

/** The member's avatar and name, over the mobile number and whatever else is given for that line. */
export function identityRow(aside: Markup, ...details: string[]): Markup {
  const { personName, user_name, mobile } = state.profile;
  const name = personName || user_name || '本地演示用户';
  return html`
    <div class="list-row identity">
      <i class="avatar">${firstCharacter(name)}</i>
      <div><h2>${name}</h2><small>${[mobile || '手机号未绑定', ...details].join(' · ')}</small></div>
      ${aside}
    </div>`;
}
