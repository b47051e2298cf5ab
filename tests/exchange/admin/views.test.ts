import { expect, test } from 'vitest';
import { launchAs, ROLES } from './console.ts';

// A step fails by itself when the console throws or reports an error to the host.
test.each(ROLES)('every view of %s opens with its content', async (role) => {
  const app = await launchAs(role);
  for (const view of app.all('.nav-item').map((item) => item.getAttribute('data-view'))) {
    await app.click(`.nav-item[data-view="${view}"]`);
    const content = app.text(`.panel[data-panel="${view}"]`);
    expect(content, `${view}`).toMatch(/\d/);
    expect(content, `${view}`).not.toMatch(/undefined|NaN|\[object/);
    expect(app.text('#toast.error'), `${view}`).toBe('');
  }
});
