-- Helps to bring rows from old tables into new ones. It lives as long as the connection.

-- Writes the rows as far as they fit, and tells what didn't.
create function pg_temp.take_rows(name text, sent jsonb) returns setof text language plpgsql as $$
declare
  target regclass := to_regclass(name);
  columns text;
  changes text;
  key text;
  one jsonb;
  refused integer := 0;
begin
  if target is null then
    return next format('%s rows of %s', jsonb_array_length(sent), name);
    return;
  end if;
  -- The numbers that a table gives by itself never change.
  select string_agg(quote_ident(attname), ', '),
    string_agg(format('%1$I = excluded.%1$I', attname), ', ') filter (where attidentity <> 'a')
  into columns, changes from pg_attribute
  where attrelid = target and attnum > 0 and not attisdropped and attgenerated = '' and sent -> 0 ? attname;
  select format('on conflict (%s) do update set %s', string_agg(quote_ident(attname), ', '), changes) into key
  from pg_index join pg_attribute on attrelid = indrelid and attnum = any (indkey)
  where indrelid = target and indisprimary having count(*) > 0;

  for one in select jsonb_array_elements(sent) loop
    begin
      execute format('insert into %1$s (%2$s) overriding system value
        select %2$s from jsonb_populate_record(null::%1$s, $1) %3$s', target, columns, key) using one;
    exception when others then
      refused := refused + 1;
    end;
  end loop;
  if refused > 0 then return next format('%s rows of %s', refused, name); end if;

  return query select distinct format('the column %I of %s', column_name, name)
  from jsonb_array_elements(sent) as written (fields), jsonb_each(fields) as field (column_name, content)
  where content <> 'null' and not exists (select from pg_attribute where attrelid = target and attname = column_name);
end $$;

-- Removes rows that refer to what is no longer there, and tells how many.
create function pg_temp.drop_orphans() returns setof text language plpgsql as $$
declare
  reference record;
  found_now integer;
  found_this_time integer;
begin
  loop
    found_this_time := 0;
    for reference in
      select conrelid::regclass as child, confrelid::regclass as parent,
        string_agg(format('child.%I is not null', own.attname), ' and ') as is_set,
        string_agg(format('child.%I = parent.%I', own.attname, other.attname), ' and ') as matches
      from pg_constraint, unnest(conkey, confkey) as pair (own_number, other_number)
      join pg_attribute own on own.attnum = own_number join pg_attribute other on other.attnum = other_number
      where contype = 'f' and own.attrelid = conrelid and other.attrelid = confrelid
      group by pg_constraint.oid, conrelid, confrelid
    loop
      execute format('delete from %s child where %s and not exists (select from %s parent where %s)',
        reference.child, reference.is_set, reference.parent, reference.matches);
      get diagnostics found_now = row_count;
      found_this_time := found_this_time + found_now;
      if found_now > 0 then return next format('%s rows of %s', found_now, reference.child); end if;
    end loop;
    exit when found_this_time = 0;
  end loop;
end $$;
