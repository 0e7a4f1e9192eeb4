#pragma once

// False when programs can only draw with the processor.
bool GraphicsCard_Exists();
