/*
 * Merges the form tables of the neighbouring modules into one, in which the dialog looks up a form
 * by its type.
 */
import { accountForms } from './account-forms.ts';
import { activityForms } from './activity-forms.ts';
import { customerForms } from './customer-forms.ts';
import { deliveryForms } from './delivery-forms.ts';
import { systemForms } from './system-forms.ts';
import { tradingForms } from './trading-forms.ts';
import { venueForms } from './venue-forms.ts';
import { workForms } from './work-forms.ts';

/**
 * Keys must be unique across the tables, as a later spread silently replaces an earlier entry of
 * the same name.
 */
export const formDefinitions = {
  ...tradingForms,
  ...accountForms,
  ...customerForms,
  ...deliveryForms,
  ...activityForms,
  ...venueForms,
  ...systemForms,
  ...workForms,
};

export type FormType = keyof typeof formDefinitions;
