/*
 * Checks how the display locale is chosen and that translation leaves users' own wording alone.
 * The first test replaces the browser globals; the others pass the locale explicitly and so depend
 * on neither address nor storage.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { builderText, displayModelField } from './builder-locale.ts';
import { demoProject, displayProject, displayUser, resolveBusinessLocale } from './display-locale.ts';
import type { TemplateField } from './project.ts';

// Without this, the address and storage faked for one row would still be in place for the tests
// after it.
afterEach(() => vi.unstubAllGlobals());

// The third row shows that an unsupported `lang` doesn't mean English: 'fr' is passed over and the
// stored 'zh' decides.
test.each([
  ['?lang=zh', null, 'zh-CN'],
  ['?lang=en', 'zh-CN', 'en'],
  ['?lang=fr', 'zh', 'zh-CN'],
  ['', null, 'en'],
])('the address %j and the stored locale %j give %s', (search, stored, locale) => {
  vi.stubGlobal('location', { search });
  vi.stubGlobal('localStorage', { getItem: () => stored });
  expect(resolveBusinessLocale()).toBe(locale);
});

test('English replaces seed texts only, never what a user wrote', () => {
  // Mixes a seed name with an edited description, so one call has to translate the first and keep
  // the second.
  const project = { ...demoProject, name: demoProject.name[0], description: '改过的说明' };
  expect(displayProject(project, 'en')).toEqual({ name: 'Southeast Asia channel business', description: '改过的说明' });
  // The same name under another slug is no longer the seed project, so it stays Chinese.
  expect(displayProject({ ...project, slug: 'other' }, 'en').name).toBe(project.name);
  expect(displayUser({ id: 'user_demo_admin', displayName: '林岚' }, 'en')).toBe('林岚');
  // 'constructor' exists on every plain object by inheritance; a careless lookup would return a
  // function instead of the text.
  expect(['条', 'constructor'].map((text) => builderText(text, 'en'))).toEqual(['rules', 'constructor']);
});

test("a field is translated through its own standard template's entry", () => {
  // Both options carry the same label, but only 'weekly' is in the catalog, which proves that the
  // option value picks the translation.
  const options = ['weekly', 'other'].map((value) => ({ value, label: '每周' }));
  const field: TemplateField = {
    key: 'settlementCycle',
    label: '商户结算周期',
    description: '',
    type: 'select',
    options,
  };
  expect(displayModelField({ id: 'ixu.merchant_points', type: 'merchant_points' }, field, 'en')).toMatchObject({
    label: 'Merchant settlement cycle',
    options: [{ label: 'Weekly' }, { label: '每周' }],
  });
  // `toBe` asks for the same object, not merely an equal one.
  expect(displayModelField({ id: 'own', type: 'merchant_points' }, field, 'en')).toBe(field);
});
