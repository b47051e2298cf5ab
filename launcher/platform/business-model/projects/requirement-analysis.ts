/*
 * Searches a free-text requirement for parameter values and proposes a partial config. The project
 * is left unchanged.
 */
import type { AiDesign, Project, TemplateField } from '#business-model/domain/project.ts';
import { fieldsOf } from './parameters.ts';

/** Everyday wordings of parameters, beside their labels. The first group is the value. */
const WORDINGS: Record<string, RegExp> = {
  rankCount: /(\d+)\s*个等级/,
  personalRetailRate: /个人零售比例\s*(\d+(?:\.\d+)?)\s*%?/,
  managementDepth: /管理代数\s*(\d+)/,
  compression: /(开启|关闭)压缩/,
  carryForward: /(开启|关闭)结转/,
};

function matchOf({ key, label, type }: TemplateField, requirement: string): AiDesign['matches'] {
  // Escapes characters with a meaning in patterns, so a label containing brackets or a
  // slash-separated term is matched literally.
  const name = label.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  // Up to three characters may stand between label and number, but no digit, comma, semicolon or
  // full stop. So 客户保护期为 90 天 gives 90, while a number in the next clause is not taken.
  const byLabel = new RegExp(type === 'boolean' ? `(开启|关闭)${name}` : `${name}[^\\d，；。]{0,3}(\\d+(?:\\.\\d+)?)`);
  // The label is tried first and the everyday wording only when it fails. The evidence is the
  // whole matched text.
  const [evidence, found] = byLabel.exec(requirement) ?? WORDINGS[key]?.exec(requirement) ?? [];
  if (!evidence || type === 'select') return [];
  return [{ key, label, value: type === 'boolean' ? found === '开启' : Number(found), evidence }];
}

/** Stands in for the AI service: it finds parameters by their names. */
export function analyzeRequirement(project: Project, requirement: string): AiDesign {
  const matches = fieldsOf(project).flatMap((field) => matchOf(field, requirement));
  return {
    analyzer: 'local_structured_v1',
    projectRevision: project.draftRevision,
    matches,
    warnings: [matches.length > 0 ? '未识别的要求需要通过定制规则补充。' : '没有识别到可以映射到参数的设置。'],
    suggestedConfig: Object.fromEntries(matches.map(({ key, value }) => [key, value])),
  };
}
