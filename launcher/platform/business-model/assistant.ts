/*
 * Answers the last message of a chat with Markdown built from templates or projects. The choice
 * goes from the wording of the question to the scope of the call: templates if it mentions them,
 * otherwise the current project, otherwise the projects the caller may see. Each answer names the
 * records it drew on as sources.
 */
import type { AssistantAnswer } from '#business-model/api/operations/assistant.ts';
import type { Project } from '#business-model/domain/project.ts';
import { ensure } from '../refusal.ts';
import { anyText, listOf, oneOf, record } from './frame/readers.ts';
import type { Call, Topic } from './frame/routes.ts';
import { fieldsOf } from './projects/parameters.ts';
import { visibleProjects } from './projects/routes.ts';
import { templates } from './projects/templates.ts';

const readQuestion = record({ messages: listOf(record({ role: oneOf('user', 'assistant'), content: anyText })) });

/**
 * The header row fixes the number of dashes in the separator row, so each row needs as many cells
 * as there are headers.
 */
function table(headers: string[], rows: unknown[][]): string {
  return [headers, headers.map(() => '---'), ...rows].map((cells) => `| ${cells.join(' | ')} |`).join('\n');
}

const sourceOf = ({ id, name }: { id: string; name: string }) => ({ id, label: name });

function aboutTemplates(): AssistantAnswer {
  const rows = templates.map(({ shortName, description }) => [`**${shortName}**`, description]);
  return {
    content: `五种标准模板各有侧重：\n\n${table(['模板', '适用范围'], rows)}`,
    sources: templates.map(sourceOf),
  };
}

function aboutProjects(projects: Project[]): AssistantAnswer {
  const rows = projects.map(({ name, draftRevision }) => [name, draftRevision]);
  const content = `你可以访问 **${projects.length}** 个项目：\n\n${table(['项目', '修订'], rows)}`;
  return { content, sources: projects.map(sourceOf), excerpted: true };
}

function aboutProject(project: Project): AssistantAnswer {
  // The parameters shown are those `fieldsOf` returns for this project, each read from its
  // configuration by key.
  const rows = fieldsOf(project).map(({ key, label }) => [label, `\`${project.config[key]}\``]);
  return { content: `### ${project.name}\n\n${table(['参数', '当前值'], rows)}`, sources: [sourceOf(project)] };
}

function answer(call: Call, body: unknown): AssistantAnswer {
  // An empty list gives undefined here, which the next check turns into a 400.
  const question = readQuestion(body, 'body').messages.at(-1);
  ensure(question?.role === 'user', '最后一条消息必须是提问', 400);
  // Tested before the project, so this question gets the same answer inside a project and outside.
  if (question.content.includes('模板')) return aboutTemplates();
  return call.records ? aboutProject(call.records.project) : aboutProjects(visibleProjects(call));
}

/** Stands in for the AI service with three fixed kinds of answer, filled from the records. */
export const assistant: Topic = { routes: [{ method: 'POST', path: '/mlm-assistant', answer }] };
