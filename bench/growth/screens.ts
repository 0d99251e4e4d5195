import { account, userPages, userStats } from '@/api/accounts/accounts';
import { adminGroupMembers, adminGroups, groupMemberships } from '@/api/adminGroups';
import { fetchAuditEvents } from '@/api/auditFeed';
import { chartRecord } from '@/api/charts/reads';
import { beginLookup, lookFurther } from '@/api/charts/chartLookup';
import { frequentComplaints, recentComplaints } from '@/api/charts/complaints';
import { eventCapabilities } from '@/api/charts/chartEvent';
import { eventChartCounts, eventCharts } from '@/api/charts/eventCharts';
import { eventProviders } from '@/api/charts/eventProviders';
import { latestGuardianAuth } from '@/api/charts/guardians';
import { incomingPatients } from '@/api/charts/incomingPatients';
import { legacyChart } from '@/api/charts/legacyCharts';
import { missedChartEvents } from '@/api/charts/missedCharts';
import { myActiveCharts, treatmentsNeedingNotes, unfinishedCharts } from '@/api/charts/myCharts';
import { myOpenCharts, openCharts } from '@/api/charts/openCharts';
import { hospitalTransports } from '@/api/charts/transports';
import { chartChat } from '@/api/chat/careTeamChat';
import { unreadByChart } from '@/api/chat/chartThreads';
import { searchChatUsers } from '@/api/chat/chatUsers';
import { listMessages } from '@/api/chat/messages';
import * as chats from '@/api/chat/reads';
import { listThreads } from '@/api/chat/threads';
import { fetchActiveIncident, fetchIncidentLogs } from '@/api/crew/incident';
import { fetchFacilityAssignment, fetchTentCrew, fetchTentInfo } from '@/api/crew/tent';
import { resolveUserCadUnit } from '@/api/crew/unit';
import { activeEventIncidents } from '@/api/dispatch/activeIncident';
import { fetchEventActivityLog } from '@/api/dispatch/activityLog';
import {
  fetchBoard,
  fetchDispatchEvents,
  fetchIncidentHistory,
  refreshEventCrews,
} from '@/api/dispatch/board';
import { eventMap } from '@/api/dispatch/eventLocations';
import { eventIncidents } from '@/api/dispatch/incidents';
import { fetchUnitHistoryLog, findUnitRowId } from '@/api/dispatch/unitHistory';
import { eventUnits } from '@/api/dispatch/units';
import { eventOf } from '@/api/events/facts';
import { openIncidents } from '@/api/events/openIncidents';
import { reportSchedules } from '@/api/events/reportSchedules';
import { fetchEvents } from '@/api/events/search';
import { eventSettings } from '@/api/events/settings';
import { hasSiteMap } from '@/api/events/siteMap';
import { eventFacilities } from '@/api/facilities';
import {
  comments,
  feedPosts,
  fetchFeedPosts,
  myPosts,
  pendingPostCount,
  pendingPosts,
} from '@/api/feed/posts';
import { vehicles } from '@/api/fleet';
import { incomingUnits, pendingDeletions, unfinishedHours } from '@/api/home/attention';
import { activeSodEvents } from '@/api/home/runningEvents';
import { myTasks } from '@/api/home/tasks';
import * as market from '@/api/marketplace/reads';
import { fetchAppNotifications, getUnreadAppNotificationCount } from '@/api/notifications/appNotifications';
import { notificationSettings } from '@/api/notifications/reads';
import { eventTasks, opsStaff, opsTask, taskHistory } from '@/api/opsTasks/tasks';
import { projectHub } from '@/api/projects/projects';
import { searchProjects } from '@/api/projects/search';
import { dateBlocks, stateCapacity } from '@/api/scheduling/boards/capacity';
import { bookedDays, upcomingProjects } from '@/api/scheduling/events/bookedProjects';
import { eventSettingsAudit } from '@/api/scheduling/events/eventSettings';
import {
  fetchStaffedEvents,
  recentEvents,
  staffedEvents,
  todaysEvents,
} from '@/api/scheduling/events/events';
import * as scheduling from '@/api/scheduling/reads';
import {
  activeUpcoming,
  adminShift,
  eventShifts,
  openAdminShifts,
  unpublishedShifts,
} from '@/api/scheduling/shifts/adminShifts';
import { editableShift, shiftEvent } from '@/api/scheduling/shifts/editableShift';
import { scheduledShift } from '@/api/scheduling/shifts/shiftPage';
import { getShiftAssignment } from '@/api/shifts/assignment';
import { eventStaffCount } from '@/api/shifts/eventStaff';
import { fetchShiftNudge } from '@/api/shifts/nudges';
import { publishShifts, unpublishShifts } from '@/api/shifts/publishing';
import { getAllShifts, getCurrentShift, getMyShifts, getShiftByIdAdmin } from '@/api/shifts/queries';
import { pastShifts } from '@/api/shifts/reads';
import { fetchPendingRollover } from '@/api/shifts/rollovers';
import { shiftTeam } from '@/api/shifts/team';
import { searchStaff } from '@/api/staff';
import { smsChannels } from '@/api/texting/channels';
import { smsConversations } from '@/api/texting/conversations';
import { smsThread } from '@/api/texting/logs';
import { getActiveAdminTimesheet } from '@/api/timesheets/adminTimesheets';
import { missedTimesheetPasses } from '@/api/timesheets/missed';
import * as hours from '@/api/timesheets/reads';
import { reviewWeek, waitingBefore } from '@/api/timesheets/reviewWeek';
import { getWeekStart } from '@/api/timesheets/timesheet';
import { trainingsOf } from '@/api/trainings';
import { eventCrews } from '@/api/turnout/crews';
import { eventTurnouts, turnoutLog } from '@/api/turnout/turnouts';
import { myOrders } from '@/api/uniforms/myOrders';
import { uniformOrder } from '@/api/uniforms/order';
import { ordersIn, ordersLike, uniformPipeline } from '@/api/uniforms/orders';
import { fetchUserProfile } from '@/api/userProfile';
import { searchVenues, venueChoices } from '@/api/venues/directory';
import { managedVenue, managedVenues } from '@/api/venues/managed';
import { authorizedPeople, venueRestriction } from '@/api/venues/restriction';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import type { PagedRead, Read } from '@/services/data/reads';

import type { Examples } from './examples';

export interface Person {
  userId: LegacyUserId;
  chatUserId: AccountId;
}

type Asked = Read<unknown> | PagedRead<unknown> | (() => Promise<unknown>);
export type Screens = Record<string, Asked>;

const DAY_MS = 24 * 3_600_000;
const inDays = (days: number) => new Date(Date.now() + days * DAY_MS);
const dayOf = (date: Date) => date.toISOString().slice(0, 10);

/** The screens of the person who has worked, charted and written more than anybody else. */
export const ofProvider = ({ userId, chatUserId }: Person, shown: Examples): Screens => ({
  profile: () => fetchUserProfile(userId),
  trainings: trainingsOf(userId),
  'home: unfinished hours': unfinishedHours(chatUserId, userId),
  'home: tasks': myTasks(chatUserId, false),
  feed: feedPosts,
  'feed: mine': myPosts,
  'feed: comments': async () => comments((await fetchFeedPosts())[0]!.id).loadPage(null),
  'shifts: mine': () => getMyShifts(userId),
  'shifts: current': () => getCurrentShift(userId),
  'shifts: past': pastShifts(userId),
  'shifts: a nudge': () => fetchShiftNudge(userId),
  'shifts: a rollover': fetchPendingRollover,
  'market: open shifts': market.openShifts(userId),
  'market: similar shifts': market.similarShifts({ shiftUuid: shown.open_shift_row }),
  'market: trade board': market.tradeBoard(userId),
  'market: my requests': market.myRequests(userId),
  'market: my responses': market.myResponses(userId),
  'market: moved shifts': market.reaffirmations(userId),
  'market: blocked times': market.availabilityBlocks(userId),
  'hours: a week': hours.ownWeek({ userId, chatUserId }, getWeekStart(inDays(-7))),
  'hours: an entry': hours.timesheet(shown.timesheet),
  'hours: its history': hours.timesheetHistory(shown.timesheet),
  'hours: days of the week': hours.weeklyChart(chatUserId, inDays(-7).toISOString()),
  'hours: running office work': () => getActiveAdminTimesheet(chatUserId),
  'hours: passes': missedTimesheetPasses(),
  'chat: conversations': () => listThreads(chatUserId),
  'chat: a channel': () => listMessages(shown.channel),
  'chat: a conversation': () => listMessages(shown.conversation),
  "chat: a channel's details": chats.channelDetails(shown.channel),
  "chat: a channel's size": chats.threadSize(shown.channel),
  'chat: pinned messages': chats.pinnedMessages(shown.channel),
  'chat: alerts': chats.threadAlerts(chatUserId, shown.channel),
  'chat: a colleague by name': () => searchChatUsers('tam'),
  notifications: () => fetchAppNotifications(),
  'notifications: unread': getUnreadAppNotificationCount,
  'notifications: settings': notificationSettings(chatUserId, 2),
  'charts: unfinished': unfinishedCharts(userId),
  'charts: without notes': treatmentsNeedingNotes(chatUserId),
  'charts: events worked': missedChartEvents(userId),
  'charts: recent complaints': recentComplaints(userId),
  'charts: unread talks': unreadByChart(chatUserId),
});

/** The screens of somebody who treats patients at the festival. */
export const ofMedic = ({ userId, chatUserId }: Person, shown: Examples): Screens => ({
  'shifts: one': () => getShiftByIdAdmin(shown.medic_shift),
  'shifts: its post': () => getShiftAssignment(shown.medic_shift),
  'shifts: its team': shiftTeam(shown.medic_shift, shown.festival),
  event: eventOf(shown.festival),
  'event: has a map': hasSiteMap(shown.festival),
  'event: map': eventMap(shown.festival),
  'event: facilities': eventFacilities(shown.festival),
  'crew: unit': () => resolveUserCadUnit(userId, shown.medic_shift),
  'crew: tent': () => fetchFacilityAssignment(userId),
  'crew: about a tent': () => Promise.all([fetchTentInfo(shown.tent), fetchTentCrew(shown.tent)]),
  'crew: a call': () => Promise.all([fetchActiveIncident(shown.call), fetchIncidentLogs(shown.call)]),
  'crew: units': eventUnits(shown.festival),
  'patients: of the event': eventCharts(shown.festival, userId),
  'patients: counts': eventChartCounts(shown.festival),
  'patients: mine': myActiveCharts(userId, shown.festival),
  'patients: left': openCharts(shown.festival),
  'patients: mine left': myOpenCharts(userId, shown.festival),
  'patients: incoming': incomingPatients(shown.festival),
  'patients: to hospitals': hospitalTransports(shown.festival),
  'patients: calls to choose from': eventIncidents(shown.festival),
  'chart: record': chartRecord(shown.own_chart),
  "chart: a colleague's": chartRecord(shown.other_chart),
  'chart: guardian': latestGuardianAuth(shown.own_chart),
  'chart: talks': chartChat(shown.own_chart, 'chart'),
  'chart: providers': eventProviders(shown.festival),
  'chart: event': eventCapabilities(shown.festival),
  'chart: frequent complaints': frequentComplaints('sick'),
  'chart: unread talks': unreadByChart(chatUserId),
});

export const ofDispatcher = (_: Person, shown: Examples): Screens => ({
  events: fetchDispatchEvents,
  'board: crews': () => refreshEventCrews(shown.festival),
  board: () => fetchBoard(shown.festival),
  'board: a call': () => fetchIncidentHistory(shown.call),
  'board: open calls': activeEventIncidents(shown.festival),
  log: () => fetchEventActivityLog(shown.festival),
  'unit: history': async () => fetchUnitHistoryLog((await findUnitRowId(shown.unit))!),
  'tasks: of the event': eventTasks(shown.festival),
  'tasks: one': opsTask(shown.task),
  'tasks: its history': taskHistory(shown.task),
  'tasks: staff': opsStaff,
  'turnout: crews': eventCrews(shown.festival),
  'turnout: equipment': eventTurnouts(shown.festival),
  'turnout: log': turnoutLog(shown.festival),
  'texts: channels': smsChannels,
  'texts: conversations': smsConversations('ops'),
  'texts: a conversation': smsThread('ops', '+12120000001'),
  vehicles,
});

export async function ofScheduler(person: Person, shown: Examples): Promise<Screens> {
  const requests = await scheduling.pendingRequests().load();
  return {
    'home: waiting': scheduling.pendingApprovalCount(),
    'approvals: count': scheduling.pendingBidCount(),
    'approvals: pools': scheduling.approvalGroups(),
    'approvals: requests': scheduling.pendingRequests(),
    'approvals: a pool': scheduling.groupOfShift(shown.open_shift),
    'approvals: workload': scheduling.workloadOfQueue(
      requests.map(({ requestId, requesterId, ...span }) => ({
        key: requestId,
        userBubbleIds: [requesterId],
        ...span,
      })),
    ),
    'lists: all events': staffedEvents(),
    'lists: today': todaysEvents(),
    'lists: upcoming': staffedEvents({ upcomingOnly: true }),
    'lists: newest': recentEvents(),
    'lists: changed last': recentEvents('modified'),
    'lists: a search': () => fetchStaffedEvents({ search: 'Midnight', limit: 200 }),
    'lists: open shifts': openAdminShifts(),
    'lists: drafts': unpublishedShifts(),
    'board: active and upcoming': activeUpcoming(),
    'calendar: a day': staffedEvents({ dateFrom: inDays(9), dateTo: inDays(10), limit: 200 }),
    'calendar: full states': stateCapacity(dayOf(inDays(0)), dayOf(inDays(90))),
    'calendar: blocks': dateBlocks(dayOf(inDays(3))),
    'shift: all': adminShift(shown.open_shift),
    'shift: page': scheduledShift(shown.open_shift),
    'shift: form': editableShift(shown.open_shift),
    "shift: form's event": shiftEvent(shown.festival),
    'shift: withdrawn and published again': async () => {
      const withdrawn = await unpublishShifts([shown.open_shift]);
      const published = await publishShifts([shown.open_shift], { notify: false });
      if (!withdrawn.success || !published.success) throw new Error('The shift could not be moved.');
    },
    'shift: answers': scheduling.shiftResponses(shown.open_shift),
    'shift: requests': scheduling.coverageRequests(shown.offered_shift),
    'shift: history': scheduling.shiftHistory(shown.medic_shift),
    'event: shifts': eventShifts(shown.festival),
    'event: pools': scheduling.groupsOfEvent(shown.festival),
    'event: staff': eventStaffCount(shown.festival),
    'event: settings': eventSettings(shown.festival),
    'event: what was changed': eventSettingsAudit(shown.festival),
    'event: reports': reportSchedules(shown.festival_row),
    'event: open calls': openIncidents(shown.festival),
    'event: by name': () => fetchEvents({ search: 'Midnight' }),
    'venue: by name': () => searchVenues('Union'),
    'venue: all': venueChoices(),
    'venue: managed': managedVenues(),
    'venue: one': managedVenue(shown.venue),
    'venue: its people': authorizedPeople(shown.venue),
    'venue: restriction': venueRestriction(shown.venue),
    'staff: by name': () => searchStaff('tam'),
    'projects: upcoming': upcomingProjects(),
    'projects: by name': () => searchProjects('Season 1'),
    'projects: days': bookedDays(shown.booking),
    'hours: to review': reviewWeek(person, getWeekStart(inDays(-3))),
    'hours: left in earlier weeks': waitingBefore(person, getWeekStart(inDays(0))),
    'hours: shifts to link': hours.linkableShifts(person.chatUserId),
  };
}

export const ofManager = ({ userId, chatUserId }: Person, shown: Examples): Screens => ({
  'chat: archive': chats.archivedThreads(chatUserId, 6),
  'chat: event chats': chats.eventChats(shown.festival_row),
  'chat: events to choose from': chats.eventChoices(),
  'shifts: of everybody': () => getAllShifts(),
  'charts: newest': () => lookFurther(beginLookup({ fromDate: inDays(-30).toISOString() }), ['supabase']),
  'charts: by name': () => lookFurther(beginLookup({ patientName: 'tess wester' }), ['supabase', 'sv3']),
  'charts: by record number': () => lookFurther(beginLookup({ slug: 'MRN-1234' }), ['supabase']),
  'charts: by birthday': () => lookFurther(beginLookup({ dob: dayOf(inDays(-12000)) }), ['supabase', 'sv3']),
  'charts: archived': legacyChart(shown.archived_chart),
  'charts: record': chartRecord(shown.own_chart),
  'charts: unfinished': unfinishedCharts(userId),
  'charts: mine': myActiveCharts(userId),
  'home: events': activeSodEvents,
  'home: incoming units': incomingUnits({
    eventId: shown.festival,
    facilityName: 'Main Treatment Tent',
    locationId: null,
  }),
  'home: deletions': pendingDeletions(shown.festival),
  'feed: to review': pendingPosts,
  'feed: how many to review': pendingPostCount,
  'accounts: all': userPages({}),
  'accounts: by name': userPages({ query: 'tam' }),
  'accounts: needing attention': userPages({ needsAttention: true }),
  'accounts: counts': userStats,
  'accounts: one': account(shown.medic),
  'groups: all': adminGroups,
  'groups: mine': groupMemberships(chatUserId),
  'groups: members': async () => adminGroupMembers((await adminGroups.load())[0]!.id).load(),
  'projects: all': projectHub(''),
  'projects: a search': projectHub('season'),
  'uniforms: pipeline': uniformPipeline,
  'uniforms: delivered': ordersIn('history'),
  'uniforms: to hand over': ordersIn('deliveries'),
  'uniforms: by name': ordersLike('tam'),
  'uniforms: one order': uniformOrder('stripe_grown_1'),
  'uniforms: mine': myOrders(userId),
  'audit feed': fetchAuditEvents,
});

export const ofClient = ({ userId, chatUserId }: Person, shown: Examples): Screens => ({
  profile: () => fetchUserProfile(userId),
  'shifts: mine': () => getMyShifts(userId),
  'chat: conversations': () => listThreads(chatUserId),
  notifications: () => fetchAppNotifications(),
  event: eventOf(shown.festival),
});
