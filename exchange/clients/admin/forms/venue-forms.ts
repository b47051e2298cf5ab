import { byId, controlValue } from '../../shared/elements.ts';
import { on } from '../../shared/events.ts';
import type { Choice } from '../../shared/select.ts';
import { instrumentChoices } from '../frame/records.ts';
import type { Store } from '../frame/store.ts';
import { defineForm } from './definition.ts';
import {
  hidden,
  hint,
  input,
  picture,
  recordNumber,
  select,
  summary,
  textArea,
  WHOLE_NUMBER,
  YUAN,
  yesOrNo,
  yuanText,
} from './fields.ts';

const NAME = { maxlength: 160, required: true, full: true };
const ESSAY = { rows: 4, maxlength: 20000 };

const sortOrder = (stored = 10) => input('sortOrder', '显示排序', { ...WHOLE_NUMBER, value: stored });

const venueChoices = (store: Store): Choice[] => store.venueCenter.venues.map(({ id, name }) => [id, name]);

function venueFields({ selectedVenue: venue }: Store) {
  return [
    recordNumber('id', '场馆编号', venue?.id),
    input('name', '场馆名称', { ...NAME, value: venue?.name, placeholder: '例如：滨江艺术拍卖中心' }),
    input('address', '场馆地址', { maxlength: 500, required: true, full: true, value: venue?.address }),
    input('businessHours', '营业时间', {
      maxlength: 80,
      required: true,
      value: venue?.business_hours || '09:00-18:00',
    }),
    input('contactPhone', '联系电话', { maxlength: 80, value: venue ? venue.contact_phone : '400-000-3100' }),
    sortOrder(venue?.sort_order),
    yesOrNo('enabled', '运营状态', ['运营中', '停用'], venue?.enabled),
    picture('picUrl', '场馆图片', venue?.pic_url, 'paimaizhuanchang.png'),
    textArea('introduction', '场馆介绍', { ...ESSAY, value: venue?.introduction }),
    hint('保存后会立即同步到原 H5 场馆列表（314020）和场馆详情（314021）。新场馆会自动创建“精选拍品”展区。'),
  ];
}

function hallFields(store: Store) {
  const hall = store.selectedHall;
  return [
    recordNumber('id', '展览编号', hall?.id),
    select('venueId', '所属场馆', venueChoices(store), { required: true, value: hall?.venue_id }),
    yesOrNo('enabled', '展览状态', ['开放', '停用'], hall?.enabled),
    input('name', '展览名称', { ...NAME, value: hall?.name }),
    input('limitDays', '限购天数', { type: 'number', min: 0, step: 1, value: hall?.limit_days ?? 0 }),
    sortOrder(hall?.sort_order),
    picture('picUrl', '展览图片', hall?.pic_url, 'goods_bg.png'),
    textArea('description', '展览说明', { ...ESSAY, value: hall?.description }),
    hint('展览对应原 H5 的 exhibition detail（314022），开放场次会作为 session_list 返回。'),
  ];
}

function sessionFields({ selectedVenueSession: session, venueCenter }: Store) {
  const halls = venueCenter.halls.map((hall): Choice => [hall.id, `${hall.venue_name} · ${hall.name}`]);
  return [
    recordNumber('id', '场次编号', session?.id),
    select('hallId', '所属展览', halls, { required: true, full: true, value: session?.hall_id }),
    input('name', '场次名称', { ...NAME, value: session?.name || '全天预约场' }),
    input('startTime', '开始时间', { type: 'time', required: true, value: session?.start_time_str || '09:00' }),
    input('endTime', '结束时间', { type: 'time', required: true, value: session?.end_time_str || '18:00' }),
    input('capacity', '预约容量', { ...WHOLE_NUMBER, min: 1, value: session?.capacity ?? 100 }),
    yesOrNo('appointmentRequired', '预约规则', ['需要预约', '免预约'], session?.appointment_required),
    sortOrder(session?.sort_order),
    yesOrNo('enabled', '场次状态', ['开放', '停用'], session?.enabled),
    hint('容量不能低于当前有效预约数。H5 会根据开始、结束时间自动显示“距开始 / 距结束”并决定预约按钮状态。'),
  ];
}

function goodPlaceFields(store: Store) {
  const good = store.selectedVenueGood;
  if (good) {
    return [
      summary(['所属场馆 / 展区', `${good.venue_name} · ${good.section_name}`]),
      hidden('venueId', good.venue_id),
      hidden('sectionId', good.section_id),
    ];
  }
  return [
    select('venueId', '所属场馆', venueChoices(store), { id: 'venue-good-venue', required: true }),
    input('sectionName', '展区名称', { maxlength: 120, required: true, value: '精选拍品' }),
  ];
}

function goodFields(store: Store) {
  const good = store.selectedVenueGood;
  const sessions = store.venueCenter.sessions.map(
    ({ id, venue_name, hall_name, name }): Choice => [id, `${venue_name} · ${hall_name} · ${name}`],
  );
  return [
    goodPlaceFields(store),
    hidden('id', good?.id),
    select('stockCode', '拍品', instrumentChoices(store), { required: true, value: good?.stock_code }),
    select('sessionId', '关联场次', [['', '全场展示（不绑定场次）'], ...sessions], {
      id: 'venue-good-session',
      value: good?.session_id,
    }),
    input('applyPrice', '展签价格（元）', { ...YUAN, value: good ? yuanText(good.apply_price) : '100.00' }),
    input('boothNo', '展位编号', { maxlength: 80, value: good ? good.booth_no : 'A-01' }),
    sortOrder(good?.sort_order),
    yesOrNo('enabled', '展示状态', ['展示中', '已下架'], good?.enabled),
    picture('picUrl', '展品图片', good?.pic_url, 'goods_bg.png'),
    hint('展品会同步给展区商品（314014）、场次商品（314004）和场次品名筛选（314007）。关联场次必须属于同一场馆。'),
  ];
}

/** A new good may only join a session of the chosen venue. An edited good's venue is fixed. */
function bindSessionFilter(store: Store): void {
  if (store.selectedVenueGood) return;
  const venueOfSession = new Map(store.venueCenter.sessions.map(({ id, venue_id }) => [id, venue_id]));
  const sessions = byId<HTMLSelectElement>('venue-good-session');

  function filterSessions(): void {
    const venueId = controlValue('venue-good-venue');
    const isElsewhere = (sessionId: string) => sessionId !== '' && venueOfSession.get(sessionId) !== venueId;
    for (const option of sessions.options) option.disabled = isElsewhere(option.value);
    if (isElsewhere(sessions.value)) sessions.value = '';
  }

  on('venue-good-venue', 'change', filterSessions);
  filterSessions();
}

export const venueForms = {
  venue: defineForm({
    kicker: 'VENUE OPERATIONS',
    title: '新建或编辑场馆',
    submit: '保存场馆',
    selections: ['selectedVenue'],
    route: 'POST /api/admin/venues',
    fields: venueFields,
  }),

  exhibitionHall: defineForm({
    kicker: 'EXHIBITION OPERATIONS',
    title: '新建或编辑展览',
    submit: '保存展览',
    selections: ['selectedHall'],
    route: 'POST /api/admin/exhibition-halls',
    fields: hallFields,
  }),

  venueSession: defineForm({
    kicker: 'SESSION CAPACITY',
    title: '新建或编辑开放场次',
    submit: '保存场次',
    selections: ['selectedVenueSession'],
    route: 'POST /api/admin/venue-sessions',
    fields: sessionFields,
  }),

  venueGood: defineForm({
    kicker: 'EXHIBITION GOODS',
    title: '配置展区拍品',
    submit: '保存展品配置',
    selections: ['selectedVenueGood'],
    route: 'POST /api/admin/venue-goods',
    fields: goodFields,
    bind: bindSessionFilter,
  }),
};
