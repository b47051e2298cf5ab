/**
 * Holds the assistant's wording in Chinese and English and picks one of them by the page's
 * language. The Chinese table also sets the type that the English one must meet, so a key missing
 * there fails type checking. The choice is worked out again on each call and is not kept.
 */
const chinese = {
  name: 'IXU-MLM 助手',
  launcherHint: '点击打开；拖动或方向键移动',
  newChat: '新对话',
  close: '关闭助手',
  scope: '查询范围',
  allProjects: '全部可访问项目',
  notice: '只读问答，不修改业务数据。调用按现有积分规则计费。',
  welcome: '可以问我模板区别、项目配置、业务记录或使用方法。',
  suggestions: ['这五种模板有什么区别？', '目前有哪些项目？'],
  you: '你',
  references: '参考资料',
  excerpted: '已按问题检索相关资料；可缩小范围继续追问。',
  reading: '正在查阅资料并回答…',
  question: '向 MLM 助手提问',
  placeholder: '输入问题…',
  newLineHint: 'Shift+Enter 换行',
  send: '发送',
  answering: '回答中…',
  resizeTopLeft: '从左上角调整对话框大小',
  resizeBottomRight: '从右下角调整对话框大小',
  resizeHint: '拖动调整大小，也可用方向键',
  failure: '暂时无法回答，请稍后重试。',
};

/**
 * The strings widen to string, so the wording may differ between languages but the keys may not. A
 * new text goes into both tables.
 */
export type AssistantTexts = typeof chinese;

const english: AssistantTexts = {
  name: 'IXU-MLM Assistant',
  launcherHint: 'Click to open; drag or use arrow keys to move',
  newChat: 'New chat',
  close: 'Close assistant',
  scope: 'Scope',
  allProjects: 'All accessible projects',
  notice: 'Read-only answers. Business data stays unchanged. Existing points billing applies.',
  welcome: 'Ask about templates, project configuration, business records or how to use MLM.',
  suggestions: ['How do the five templates differ?', 'Which projects are available?'],
  you: 'You',
  references: 'Reference materials',
  excerpted: 'Relevant excerpts were retrieved. Narrow the scope for more detail.',
  reading: 'Reading the available information…',
  question: 'Ask the MLM assistant',
  placeholder: 'Ask a question…',
  newLineHint: 'Shift+Enter for a new line',
  send: 'Send',
  answering: 'Answering…',
  resizeTopLeft: 'Resize dialog from top left',
  resizeBottomRight: 'Resize dialog from bottom right',
  resizeHint: 'Drag or use arrow keys to resize',
  failure: 'Unable to answer. Please try again later.',
};

/** The assistant goes by the page's language, not by the workbench's display locale. */
export function assistantTexts(): AssistantTexts {
  // A lang parameter in the address comes before the lang of the html element; an empty one, as in
  // ?lang=, is passed over.
  const language = new URLSearchParams(location.search).get('lang') || document.documentElement.lang;
  // Takes 'en' alone or before a hyphen, in any letter case: 'en' and 'EN-us' give English, while
  // 'eng', 'fr' and an empty language give Chinese.
  return /^en(-|$)/i.test(language) ? english : chinese;
}
