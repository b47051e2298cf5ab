import { catalog } from '#business-model/domain/builder-catalog.ts';
import { templateNames } from '#business-model/domain/display-locale.ts';
import {
  type ModelTemplate,
  type ModelType,
  modelTypes,
  type TemplateField,
  type TemplateSnapshot,
} from '#business-model/domain/project.ts';

const VERSION = '1.0.0';

/** A parameter without its texts, which are the catalogue's. */
type Definition = Omit<TemplateField, 'key' | 'label' | 'description' | 'options'>;

/** A parameter is in force while one of the switches named after its values is on. */
function dependingOn(switches: string[]): Partial<Definition> {
  return switches.length > 1 ? { enabledByAny: switches } : { enabledBy: switches[0] };
}

const feature = (defaultValue = true): Definition => ({ type: 'boolean', featureToggle: true, defaultValue });

function toggle(defaultValue: boolean, ...switches: string[]): Definition {
  return { type: 'boolean', defaultValue, ...dependingOn(switches) };
}

function choice(defaultValue: string, ...switches: string[]): Definition {
  return { type: 'select', defaultValue, ...dependingOn(switches) };
}

function count(defaultValue: number, [min, max]: [number, number], ...switches: string[]): Definition {
  return { type: 'number', defaultValue, min, max, step: 1, ...dependingOn(switches) };
}

function amount(defaultValue: number, ...switches: string[]): Definition {
  return count(defaultValue, [0, 100_000_000], ...switches);
}

function percent(defaultValue: number, ...switches: string[]): Definition {
  return { type: 'percentage', defaultValue, min: 0, max: 100, step: 0.5, ...dependingOn(switches) };
}

const definitions: Record<ModelType, Record<string, Definition>> = {
  experience_partner: {
    personalTierEnabled: feature(),
    differentialEnabled: feature(),
    generationEnabled: feature(),
    storeServiceEnabled: feature(),
    customerProtectionDays: count(180, [1, 730]),
    rankCount: count(5, [1, 20], 'personalTierEnabled', 'differentialEnabled', 'generationEnabled'),
    personalRetailRate: percent(20, 'personalTierEnabled', 'differentialEnabled'),
    managementDepth: count(3, [1, 20], 'generationEnabled'),
    compression: toggle(true, 'generationEnabled'),
    storeServiceRate: percent(5, 'storeServiceEnabled'),
    periodCap: amount(5_000_000),
  },
  health_community: {
    poolEnabled: feature(),
    referralWindowDays: count(30, [1, 365]),
    retentionWindowDays: choice('90'),
    rankCount: count(4, [1, 20]),
    qualifiedMarketMinVolume: amount(3000),
    poolRate: percent(8, 'poolEnabled'),
    qualityAdjustment: toggle(true, 'poolEnabled'),
    periodCap: amount(5_000_000),
  },
  binary_network: {
    pairingEnabled: feature(),
    directSponsorEnabled: feature(),
    cultivationEnabled: feature(),
    managementEnabled: feature(),
    pairingRatio: choice('1:1', 'pairingEnabled'),
    pairingRate: percent(10, 'pairingEnabled'),
    carryForward: toggle(true, 'pairingEnabled'),
    periodCap: amount(2_000_000, 'pairingEnabled'),
    settlementCycle: choice('weekly', 'pairingEnabled'),
    directSponsorRate: percent(8, 'directSponsorEnabled'),
    sponsorPersonalPvMin: amount(100, 'directSponsorEnabled', 'cultivationEnabled'),
    cultivationDepth: count(2, [0, 20], 'cultivationEnabled'),
    cultivationCompression: toggle(true, 'cultivationEnabled'),
    managementRankCount: count(2, [0, 20], 'managementEnabled'),
    managementCompression: toggle(true, 'managementEnabled'),
    identityTotalPeriodCap: amount(5_000_000),
    maximumPayoutRate: percent(45),
    carryTransitionPolicy: choice('RESET'),
    spillover: toggle(true),
    maxPositionsPerIdentity: count(3, [1, 15]),
  },
  channel_project: {
    dealProtectionDays: count(90, [1, 730]),
    partnerTierCount: count(3, [1, 10]),
    baseDiscountRate: percent(20),
    rebatePoolRate: percent(6),
    mdfRate: percent(2),
    sellOutRequired: toggle(true),
    regionalExclusivity: toggle(false),
  },
  merchant_points: {
    merchantConcessionRate: percent(10),
    pointLiabilityCoverage: { ...percent(100), max: 300 },
    regionalShareRate: percent(15),
    bdActivationReward: amount(5000),
    pointExpiryDays: count(365, [1, 1825]),
    refundClawback: toggle(true),
    settlementCycle: choice('t1'),
  },
};

function fieldsOf(type: ModelType): TemplateField[] {
  return Object.entries(catalog[type].fields).map(([key, texts]) => {
    const definition = definitions[type][key];
    if (!definition) throw new Error(`The template ${type} lacks the parameter ${key}`);
    const options = Object.entries(texts.options).map(([value, [label]]) => ({ value, label }));
    const field = { key, label: texts.label[0], description: texts.description[0], required: true, ...definition };
    return options.length > 0 ? { ...field, options } : field;
  });
}

export function defaultsOf(fields: TemplateField[]) {
  return Object.fromEntries(fields.map(({ key, defaultValue = 0 }) => [key, defaultValue]));
}

export const templates: ModelTemplate[] = modelTypes.map((type) => ({
  id: `ixu.${type}`,
  type,
  name: catalog[type].name[0],
  description: catalog[type].description[0],
  shortName: templateNames[type][0],
}));

export function snapshotOf(type: ModelType): TemplateSnapshot {
  const fields = fieldsOf(type);
  return {
    id: `ixu.${type}`,
    type,
    version: VERSION,
    moduleSchemaVersion: `${type}@${VERSION}`,
    engineVersion: `ixu-engine ${VERSION}`,
    fields,
    defaults: defaultsOf(fields),
  };
}
